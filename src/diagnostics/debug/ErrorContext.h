#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace Kelmar::Testing {

// For checks of lists: collects the error messages and the indices of the invalid items. The game has no such checks yet.
class ErrorContext {
public:
    void EnqueueErrorMessage(std::string errorMessage) { messagesBuffer.push_back(std::move(errorMessage)); }
    void AddIndex(int index) { indicesBuffer.push_back(index); }
    // Writes the collected indices to `result`, for example "3, 7, 12", and clears them. Returns false if there are no indices.
    bool TryFlushIndicesBuffer(std::string& result);
    void FlushMessagesBuffer(const Engine::Object* /*context*/) { messagesBuffer.clear(); }

private:
    std::vector<std::string> messagesBuffer;
    std::vector<int> indicesBuffer;
};

}  // namespace Kelmar::Testing
