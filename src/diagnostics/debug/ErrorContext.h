#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace Kelmar::Testing {

// Collects the error messages and indices that a check finds.
class ErrorContext {
public:
    void EnqueueErrorMessage(std::string errorMessage) { messagesBuffer.push_back(std::move(errorMessage)); }
    void AddIndex(int index) { indicesBuffer.push_back(index); }
    // Writes the collected indices to `result`, for example "3, 7, 12", and clears them. Returns false if there were none.
    bool TryFlushIndicesBuffer(std::string& result);
    void FlushMessagesBuffer(const Engine::Object* /*context*/) { messagesBuffer.clear(); }

private:
    std::vector<std::string> messagesBuffer;
    std::vector<int> indicesBuffer;
};

}  // namespace Kelmar::Testing
