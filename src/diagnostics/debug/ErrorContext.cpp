#include "diagnostics/debug/ErrorContext.h"

namespace Kelmar::Testing {

bool ErrorContext::TryFlushIndicesBuffer(std::string& result) {
    result.clear();
    for (const int index : indicesBuffer) {
        if (!result.empty()) result += ", ";
        result += std::to_string(index);
    }
    indicesBuffer.clear();
    return !result.empty();
}

}  // namespace Kelmar::Testing
