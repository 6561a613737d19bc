#pragma once
#include <span>

#include "framework/sequencing/effects/NodeGraph.h"

// Nodes that cache data computed from their inputs.
//
// A node that has changed calls InvalidateAndUpdate(). First, a new stamp is passed from node to node along the connections, and marks the
// data of these nodes as outdated. Then ValidateData() of the changed node updates its data and notifies the nodes at its outputs, which
// also call ValidateData().
//
// Each node has two version numbers, called stamps. InvalidateAndUpdate() assigns a new node stamp. A node that has computed its data sets
// its data stamp to its node stamp. So the data is valid while both stamps are equal.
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
    // What the node does when it receives a new node stamp from an input. Custom calls OnInputNodeStampChange().
    enum class StampChangeAction : int { PropagateToAllOutputs = 0, DoNotPropagate = 1, Custom = 2 };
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
    // Returns the new stamp. Logs an error and returns -1 if the node is not in a TriggerNodeGraph, or if the graph is still assigning an
    // earlier stamp.
    int InvalidateAndUpdate();
    TriggerNodeGraph* CastTriggerNodeGraph() const;

    // Updates outdated data, and then notifies the nodes at the outputs. Returns false if the data could not be updated.
    virtual bool ValidateData() = 0;
    // Computes the data of one output. Returns false if that is not possible.
    virtual bool UpdateData(std::string_view outputPort) = 0;
    bool UpdateData(const Port& port) { return UpdateData(port.Name()); }
    bool UpdateDataIfNotValid(std::string_view portName) { return GetStampsForPort(portName).IsValid() || UpdateData(portName); }
    virtual Stamps GetStampsForPort(std::string_view portName) const;
    Stamps GetStampsForPort(const Port& port) const { return GetStampsForPort(port.Name()); }
    virtual Stamps TryGetValidValue(const Port& port, Engine::Value& value);  // updates the data of an output and reads its value
    // Reads the value of the node at an input. If the input is not connected to a TriggerNode, sets value to fallback and returns invalid
    // stamps.
    template <class T> Stamps TryGetValidInputValue(std::string_view portName, T& value, T fallback = {}) {
        Engine::Value inputValue;
        const std::optional<Stamps> stamps = ReadInput(portName, inputValue);
        value = stamps ? inputValue.Get<T>() : std::move(fallback);
        return stamps.value_or(Stamps::GetInvalid());
    }

    void TriggerOutput(std::string_view portName, TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    // Tells the connected nodes that the data of an output has changed. The nodes receive customParam or, if customParam is null, the
    // stamps of the port.
    void TriggerOutputDataChanged(std::string_view portName, const Engine::Value& customParam = {});
    void TriggerAllOutputs(TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    void TriggerNodePort(const Port& port, TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    virtual void OnInputTriggered(std::string_view sourcePort, TriggerType type, const Engine::Value& param = {});
    virtual void OnInputNodeStampChange(std::string_view sourcePort, int nodeStamp);  // called if _stampChangeAction is Custom
    virtual void OnInputDataChange(std::string_view sourcePort, const Engine::Value& param = {});
    virtual void Clear() {}

    void OnCreateConnection(Port& from, Port& to) override;
    void OnRemoveConnection(Port& port) override;

private:
    std::optional<Stamps> ReadInput(std::string_view portName, Engine::Value& value);  // nullopt if there is no TriggerNode at the input
    void ReceiveNodeStamp(std::string_view sourcePort, const Engine::Value& param);
    void ApplyNewNodeStamp(std::string_view sourcePort, int nodeStamp);  // handles the stamp as _stampChangeAction says

    int _nodeStamp = 1, _dataStamp = 0;
    StampChangeAction _stampChangeAction = StampChangeAction::PropagateToAllOutputs;
    bool _isUpdating = false;  // true while TryGetValidValue() updates the data; prevents endless recursion if connections form a cycle
};

class InputTriggerNode : public TriggerNode {  // has no inputs, and provides data for other nodes
public:
    static void Describe(Engine::TypeBuilder<InputTriggerNode>& type) { type.Base<TriggerNode>(); }
    bool ValidateData() override;
    using TriggerNode::UpdateData;
    bool UpdateData(std::string_view outputPort) override;
};

class TriggerNodeGraph : public NodeGraph {
public:
    static void Describe(Engine::TypeBuilder<TriggerNodeGraph>& type) { type.Base<NodeGraph>(); }

    // The next four functions create a new stamp, assign it to nodes and return it. InvalidateAndUpdate() and InvalidateAndTriggerNodes()
    // then update the data of the nodes. InvalidateAndUpdate() and ClearAndInvalidateAll() log an error and return -1 if they are called
    // while an earlier stamp is still being assigned.
    int InvalidateAndUpdate(TriggerNode& invalidatedNode);
    int InvalidateNodes(std::span<TriggerNode* const> invalidatedNodes);
    int InvalidateAndTriggerNodes(std::span<TriggerNode* const> invalidatedNodes);
    int ClearAndInvalidateAll();

    void UpdateAllNodes();

    int NodeStateStamp = 1;                             // the latest stamp
    bool UpdatingStamp = false;                         // true while a new stamp is being assigned to nodes
    bool AsyncProcessing = false, GraphLoaded = false;  // free for use by the owner of the graph; the graph itself ignores them

private:
    template <class AssignStamp> int AssignNewStamp(const AssignStamp& assignStamp);
    bool LogErrorIfUpdating() const;  // returns UpdatingStamp, and logs an error if it is true
    template <class Function> void ForEachTriggerNode(const Function& function) const;
};

}  // namespace Orvik::EditorUtils::NodeEditor
