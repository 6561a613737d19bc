#include "framework/data/LogicGates.h"

#include <algorithm>

#include "engine/core/Error.h"

namespace Orvik::Utils {

const LogicParams& LogicParams::Empty() {
    static const LogicParams empty;
    return empty;
}

void BaseLogicNode::Describe(Engine::TypeBuilder<BaseLogicNode>& type) { type.Base<DataAsset>(); }

bool LogicGates::GetState(LogicGate gate, const std::vector<const ILogicState*>& inputs, const LogicParams& logicParams) {
    const auto hasInputWithState = [&](bool state) {
        return std::any_of(inputs.begin(), inputs.end(), [&](const ILogicState* input) { return input->GetState(logicParams) == state; });
    };
    const auto isExactlyOneTrue = [&] {
        int trueCount = 0;
        for (const ILogicState* input : inputs) {
            if (input->GetState(logicParams)) ++trueCount;
            if (trueCount > 1) return false;
        }
        return trueCount == 1;
    };

    switch (gate) {
        case LogicGate::AND:
            return !inputs.empty() && !hasInputWithState(false);
        case LogicGate::OR:
            return hasInputWithState(true);
        case LogicGate::XOR:
            return isExactlyOneTrue();

        // NAND, NOR and XNOR return the opposite of the gates above.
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
