#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace Kelmar::Testing {

class ErrorContext {  // collects what a check finds
public:
    void EnqueueErrorMessage(std::string errorMessage) { messagesBuffer.push_back(std::move(errorMessage)); }
    void AddIndex(int index) { indicesBuffer.push_back(index); }
    bool TryFlushIndicesBuffer(std::string& result);  // "3, 7, 12", once; false without any
    void FlushMessagesBuffer(const Engine::Object* /*context*/) { messagesBuffer.clear(); }

private:
    std::vector<std::string> messagesBuffer;
    std::vector<int> indicesBuffer;
};

}  // namespace Kelmar::Testing
