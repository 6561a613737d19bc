#pragma once
#include <span>

#include "framework/sequencing/effects/NodeGraph.h"

// Nodes that cache data computed from their inputs, and recompute it when an input changes. A stamp is the number of a change. When a
// node changes, it calls InvalidateAndUpdate(). First, this node and all nodes that depend on it receive a new node stamp. Then each of
// them pulls its inputs, computes its data and notifies the nodes at its outputs. A node's data is valid while its data stamp, which is
// the node stamp at the time of the computation, equals its node stamp.
//
//     class SumNode : public TriggerNode {
//         SumNode() { ... AddStaticPort("A", PortDirection::Input) ... AddStaticPort("Sum", PortDirection::Output) ... }
//         bool UpdateData(std::string_view) override {
//             int a = 0, b = 0;
//             if (!TryGetValidInputValue("A", a).IsValid() || !TryGetValidInputValue("B", b).IsValid()) return false;
//             _sum = a + b;
//             SetDataStamp(NodeStamp());
//             return true;
//         }
//         bool ValidateData() override {
//             if (IsDataValid()) return true;
//             if (!UpdateData("Sum")) return false;
//             TriggerOutputDataChanged("Sum");
//             return true;
//         }
//     };
namespace Orvik::EditorUtils::NodeEditor {
class TriggerNodeGraph;

struct Stamps {
    static constexpr Stamps GetInvalid() { return {0, -1}; }
    constexpr Stamps(int node, int data) : Node(node), Data(data) {}
    bool IsValid() const { return Node == Data; }
    bool operator==(const Stamps&) const = default;
    int Node, Data;
};

class TriggerNode : public Node {
public:
    enum class TriggerType : int { Connected = 0, Disconnected = 1, NodeStampChanged = 2, NodeDataChanged = 3, Manual = 4 };
    enum class StampChangeAction : int { PropagateToAllOutputs = 0, DoNotPropagate = 1, Custom = 2 };  // on a new stamp from an input
    friend std::array<Engine::EnumName, 3> EnumNames(StampChangeAction) {
        return {{{"PropagateToAllOutputs", 0}, {"DoNotPropagate", 1}, {"Custom", 2}}};
    }
    static void Describe(Engine::TypeBuilder<TriggerNode>& type);

    int NodeStamp() const { return _nodeStamp; }
    void SetNodeStamp(int nodeStamp) { _nodeStamp = nodeStamp; }
    void SetNodeStampAndPropagate(int nodeStamp);
    int DataStamp() const { return _dataStamp; }
    void SetDataStamp(int dataStamp) { _dataStamp = dataStamp; }
    bool IsDataValid() const { return _nodeStamp == _dataStamp; }
    int InvalidateAndUpdate();  // logs an error and returns -1 if the graph is not a TriggerNodeGraph
    TriggerNodeGraph* CastTriggerNodeGraph() const;

    virtual bool ValidateData() = 0;                           // updates outdated data and notifies the outputs; false if that fails
    virtual bool UpdateData(std::string_view outputPort) = 0;  // computes the data of one output; false if that fails
    bool UpdateData(const Port& port) { return UpdateData(port.Name()); }
    bool UpdateDataIfNotValid(std::string_view portName) { return GetStampsForPort(portName).IsValid() || UpdateData(portName); }
    virtual Stamps GetStampsForPort(std::string_view portName) const;
    Stamps GetStampsForPort(const Port& port) const { return GetStampsForPort(port.Name()); }
    virtual Stamps TryGetValidValue(const Port& port, Engine::Value& value);
    // Reads the data of the node at an input. Without a connection, value becomes fallback and the returned stamps are invalid.
    template <class T> Stamps TryGetValidInputValue(std::string_view fieldName, T& value, T fallback = {}) {
        Engine::Value input;
        const std::optional<Stamps> stamps = PullInput(fieldName, input);
        value = stamps ? input.Get<T>() : std::move(fallback);
        return stamps.value_or(Stamps::GetInvalid());
    }

    void TriggerOutput(std::string_view portName, TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    void TriggerOutputDataChanged(std::string_view portName, const Engine::Value& customParam = {});  // default: the port's stamps
    void TriggerAllOutputs(TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    void TriggerNodePort(const Port& port, TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    virtual void OnInputTriggered(std::string_view sourcePort, TriggerType type, const Engine::Value& param = {});
    virtual void OnInputNodeStampChange(std::string_view sourcePort, int nodeStamp);  // for StampChangeAction::Custom
    virtual void OnInputDataChange(std::string_view sourcePort, const Engine::Value& param = {});
    virtual void Clear() {}

    void OnCreateConnection(Port& from, Port& to) override;
    void OnRemoveConnection(Port& port) override;

private:
    std::optional<Stamps> PullInput(std::string_view fieldName, Engine::Value& value);  // nullopt if the input is not connected
    void HandleNodeStamp(std::string_view sourcePort, const Engine::Value& param);

    int _nodeStamp = 1, _dataStamp = 0;
    StampChangeAction _stampChangeAction = StampChangeAction::PropagateToAllOutputs;
    bool _isUpdating = false;  // set in TryGetValidValue(), so that a cycle of connections cannot cause an endless recursion
};

class InputTriggerNode : public TriggerNode {  // provides data without having inputs
public:
    static void Describe(Engine::TypeBuilder<InputTriggerNode>& type) { type.Base<TriggerNode>(); }
    bool ValidateData() override;
    using TriggerNode::UpdateData;
    bool UpdateData(std::string_view outputPort) override;
};

class TriggerNodeGraph : public NodeGraph {
public:
    static void Describe(Engine::TypeBuilder<TriggerNodeGraph>& type) { type.Base<NodeGraph>(); }

    // These functions return the new stamp. InvalidateAndUpdate() and ClearAndInvalidateAll() log an error and return -1 if they are called
    // while nodes receive another stamp.
    int InvalidateAndUpdate(TriggerNode& invalidatedNode);
    int InvalidateNodes(std::span<TriggerNode* const> invalidatedNodes);
    int InvalidateAndTriggerNodes(std::span<TriggerNode* const> invalidatedNodes);
    int ClearAndInvalidateAll();

    void UpdateAllNodes();

    int NodeStateStamp = 1;                             // the latest stamp
    bool UpdatingStamp = false;                         // true while nodes receive a new stamp
    bool AsyncProcessing = false, GraphLoaded = false;  // not used here; for the owner of the graph

private:
    template <class Distribute> int DistributeNewStamp(const Distribute& distribute);
    bool LogErrorIfUpdating() const;  // logs an error and returns true while nodes receive a new stamp
    template <class Visit> void ForEachTriggerNode(const Visit& visit) const;
};

}  // namespace Orvik::EditorUtils::NodeEditor
