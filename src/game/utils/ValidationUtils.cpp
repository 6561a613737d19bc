#include "game/utils/ValidationUtils.h"

namespace Kelmar::Utils::ValidationUtils {

std::string DescribeNullEntries(const std::vector<std::size_t>& nullIndices, const std::string& collectionName) {
    std::string message = "'" + collectionName + "' contains null ";
    message += nullIndices.size() == 1 ? "element at index " : "elements at the following indices: ";
    message += std::to_string(nullIndices.front());
    for (std::size_t i = 1; i < nullIndices.size(); ++i) message += ", " + std::to_string(nullIndices[i]);
    return message;
}

}  // namespace Kelmar::Utils::ValidationUtils
