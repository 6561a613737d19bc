#pragma once
#include <array>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/TypeBuilder.h"

namespace Orvik::Utils {

// Base class for the data that logic nodes need to determine their state.
struct LogicParams {
    virtual ~LogicParams() = default;
    static const LogicParams& Empty();
};
struct ILogicState {
    virtual ~ILogicState() = default;
    virtual bool GetState(const LogicParams& logicParams) const = 0;
};

enum class LogicGate : int { AND = 0, OR = 1, XOR = 2, NAND = 3, NOR = 4, XNOR = 5, TRUE = 6, FALSE = 7 };
inline std::array<Engine::EnumName, 8> EnumNames(LogicGate) {
    return {{{"AND", 0}, {"OR", 1}, {"XOR", 2}, {"NAND", 3}, {"NOR", 4}, {"XNOR", 5}, {"TRUE", 6}, {"FALSE", 7}}};
}

// Combines the states of the inputs. The inputs are evaluated in order, until the result is certain. XOR is true if exactly one input is
// true. Without inputs, AND, OR and XOR are false.
struct LogicGates {
    static bool GetState(LogicGate gate, const std::vector<const ILogicState*>& inputs,
                         const LogicParams& logicParams = LogicParams::Empty());
};

// Nodes of logic expressions in content: a GateLogicNode combines other nodes, a SingleLogicNode has the state of one object.
class BaseLogicNode : public Engine::DataAsset, public ILogicState {
public:
    static void Describe(Engine::TypeBuilder<BaseLogicNode>& type);
};
template <class T> class GateLogicNode : public BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<GateLogicNode>& type) {
        type.template Name<T>("Orvik.Utils.GateLogicNode")
            .template Base<BaseLogicNode>()
            .template Field<&GateLogicNode::Gate>("Gate")
            .template Field<&GateLogicNode::Inputs>("Inputs");
    }
    bool GetState(const LogicParams& logicParams) const override {
        std::vector<const ILogicState*> inputs;
        for (const Engine::Ref<BaseLogicNode>& input : Inputs) inputs.push_back(&*input);
        return LogicGates::GetState(Gate, inputs, logicParams);
    }
    LogicGate Gate = LogicGate::AND;
    std::vector<Engine::Ref<BaseLogicNode>> Inputs;
};
template <class T> class SingleLogicNode : public BaseLogicNode {
public:
    static void Describe(Engine::TypeBuilder<SingleLogicNode>& type) {
        type.template Name<T>("Orvik.Utils.SingleLogicNode")
            .template Base<BaseLogicNode>()
            .template Field<&SingleLogicNode::Logic>("Logic");
    }
    bool GetState(const LogicParams& logicParams) const override { return Logic->GetState(logicParams); }
    Engine::Ref<T> Logic;
};

}  // namespace Orvik::Utils
