#include "game/utils/ValidationUtils.h"

namespace Kelmar::Utils::ValidationUtils {

bool ValidateNoNullIndices(const std::vector<std::size_t>& indices, const std::string& collectionName, std::string& errorMessage) {
    errorMessage.clear();
    if (indices.empty()) return true;
    errorMessage = "'" + collectionName + "' contains null " +
                   (indices.size() == 1 ? "element at index " : "elements at the following indices: ") + std::to_string(indices.front());
    for (std::size_t i = 1; i < indices.size(); ++i) errorMessage += ", " + std::to_string(indices[i]);
    return false;
}

}  // namespace Kelmar::Utils::ValidationUtils
