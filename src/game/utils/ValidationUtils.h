#pragma once
#include <string>
#include <vector>

// ValidateCollection() and NoNullEntries() return true if a list is valid. Otherwise, `errorMessage` describes the error.
namespace Kelmar::Utils::ValidationUtils {

// Returns an error message for NoNullEntries(). `nullIndices` must not be empty.
std::string DescribeNullEntries(const std::vector<std::size_t>& nullIndices, const std::string& collectionName);

template <class Items> bool IsEmpty(const Items& items) { return std::begin(items) == std::end(items); }
template <class Items> bool NoNullEntries(const Items& items, const std::string& collectionName, std::string& errorMessage) {
    std::vector<std::size_t> nullIndices;
    std::size_t index = 0;
    for (const auto& item : items) {
        if (!item) nullIndices.push_back(index);
        ++index;
    }
    errorMessage = nullIndices.empty() ? "" : DescribeNullEntries(nullIndices, collectionName);
    return nullIndices.empty();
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
