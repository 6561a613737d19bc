#include "framework/data/LogicGates.h"

#include "engine/core/Error.h"

namespace Orvik::Utils {

const LogicParams& LogicParams::Empty() {
    static const LogicParams empty;
    return empty;
}

void BaseLogicNode::Describe(Engine::TypeBuilder<BaseLogicNode>& type) { type.Base<DataAsset>(); }

bool LogicGates::GetState(LogicGate gate, const std::vector<const ILogicState*>& inputs, const LogicParams& logicParams) {
    const auto countUpTo = [&](int limit, bool state) {
        int count = 0;
        for (const ILogicState* input : inputs)
            if (input->GetState(logicParams) == state) {
                ++count;
                if (count == limit) break;
            }
        return count;
    };
    switch (gate) {
        case LogicGate::AND:
            return !inputs.empty() && countUpTo(1, false) == 0;
        case LogicGate::OR:
            return countUpTo(1, true) == 1;
        case LogicGate::XOR:
            return countUpTo(2, true) == 1;
        case LogicGate::NAND:
            return !GetState(LogicGate::AND, inputs, logicParams);
        case LogicGate::NOR:
            return !GetState(LogicGate::OR, inputs, logicParams);
        case LogicGate::XNOR:
            return !GetState(LogicGate::XOR, inputs, logicParams);
        case LogicGate::TRUE:
            return true;
        case LogicGate::FALSE:
            return false;
    }
    throw Engine::ArgumentRangeError("gate", static_cast<int>(gate));
}

}  // namespace Orvik::Utils
