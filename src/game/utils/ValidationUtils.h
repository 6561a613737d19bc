#pragma once
#include <string>
#include <vector>

// Checks for authored lists. They return true if the list is valid; otherwise errorMessage says what is wrong.
namespace Kelmar::Utils::ValidationUtils {

bool ValidateNoNullIndices(const std::vector<std::size_t>& indices, const std::string& collectionName, std::string& errorMessage);

template <class Items> bool IsEmpty(const Items& items) { return std::begin(items) == std::end(items); }
template <class Items> bool NoNullEntries(const Items& items, const std::string& collectionName, std::string& errorMessage) {
    std::vector<std::size_t> indices;
    std::size_t index = 0;
    for (const auto& item : items) {
        if (!item) indices.push_back(index);
        ++index;
    }
    return ValidateNoNullIndices(indices, collectionName, errorMessage);
}
template <class Items> bool ValidateCollection(const Items* items, const std::string& collectionName, std::string& errorMessage,
                                               bool allowNullEntries, bool allowEmpty) {
    errorMessage.clear();
    if (!items) {
        errorMessage = collectionName + " cannot be null!";
        return false;
    }
    if (!allowEmpty && IsEmpty(*items)) {
        errorMessage = "'" + collectionName + "' cannot be empty!";
        return false;
    }
    return allowNullEntries || NoNullEntries(*items, collectionName, errorMessage);
}

}  // namespace Kelmar::Utils::ValidationUtils
