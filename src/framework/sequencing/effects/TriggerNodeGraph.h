#pragma once
#include <span>

#include "framework/sequencing/effects/NodeGraph.h"

// Nodes that compute data from their inputs and know whether it is current. The graph hands out growing stamps. A node whose input has
// changed calls InvalidateAndUpdate: it and all that depends on it get a new stamp, then each computes anew, pulls what it needs from
// its inputs and tells its outputs. Data is current while the stamp it was computed at is the node's stamp.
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
    enum class StampChangeAction : int { PropagateToAllOutputs = 0, DoNotPropagate = 1, Custom = 2 };  // when an input has a new stamp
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
    int InvalidateAndUpdate();  // as the graph's; without a trigger graph an error is logged
    TriggerNodeGraph* CastTriggerNodeGraph() const;

    virtual bool ValidateData() = 0;                           // computes what is out of date and announces it
    virtual bool UpdateData(std::string_view outputPort) = 0;  // computes what is behind one output; false: it cannot
    bool UpdateData(const Port& port) { return UpdateData(port.FieldName()); }
    bool UpdateDataIfNotValid(std::string_view portName) { return GetStampsForPort(portName).IsValid() || UpdateData(portName); }
    virtual Stamps GetStampsForPort(std::string_view portName) const;
    Stamps GetStampsForPort(const Port& port) const { return GetStampsForPort(port.FieldName()); }
    virtual Stamps TryGetValidValue(const Port& port, Engine::Value& value);
    template <class T> Stamps TryGetValidInputValue(std::string_view fieldName, T& value, T fallback = {}) {  // fallback: not connected
        Engine::Value given;
        const std::optional<Stamps> stamps = PullInput(fieldName, given);
        value = stamps ? given.Get<T>() : std::move(fallback);
        return stamps.value_or(Stamps::GetInvalid());
    }

    void TriggerOutput(std::string_view portName, TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    void TriggerOutputDataChanged(std::string_view portName, const Engine::Value& customParam = {});  // without one: the port's stamps
    void TriggerAllOutputs(TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    void TriggerNodePort(const Port& port, TriggerType triggerType = TriggerType::Manual, const Engine::Value& param = {});
    virtual void OnInputTriggered(std::string_view sourcePort, TriggerType type, const Engine::Value& param = {});
    virtual void OnInputNodeStampChange(std::string_view sourcePort, int nodeStamp);  // for StampChangeAction::Custom
    virtual void OnInputDataChange(std::string_view sourcePort, const Engine::Value& param = {});
    virtual void Clear() {}

    void OnCreateConnection(Port& from, Port& to) override;
    void OnRemoveConnection(Port& port) override;

private:
    std::optional<Stamps> PullInput(std::string_view fieldName, Engine::Value& value);
    void TakeStamp(std::string_view sourcePort, const Engine::Value& param);

    int _nodeStamp = 1, _dataStamp = 0;
    StampChangeAction _stampChangeAction = StampChangeAction::PropagateToAllOutputs;
    bool _isGiving = false;  // asked again meanwhile, in a ring, it gives what it has
};

class InputTriggerNode : public TriggerNode {  // a source: its data is always current
public:
    static void Describe(Engine::TypeBuilder<InputTriggerNode>& type) { type.Base<TriggerNode>(); }
    bool ValidateData() override;
    using TriggerNode::UpdateData;
    bool UpdateData(std::string_view outputPort) override;
};

class TriggerNodeGraph : public NodeGraph {
public:
    static void Describe(Engine::TypeBuilder<TriggerNodeGraph>& type) { type.Base<NodeGraph>(); }

    // Each answers the new stamp. The first and the last refuse while another stamp is on its way: -1, and an error is logged.
    int InvalidateAndUpdate(TriggerNode& invalidatedNode);
    int InvalidateNodes(std::span<TriggerNode* const> invalidatedNodes);
    int InvalidateAndTriggerNodes(std::span<TriggerNode* const> invalidatedNodes);
    int ClearAndInvalidateAll();
    void UpdateAllNodes();

    int NodeStateStamp = 1;                             // the last one handed out
    bool UpdatingStamp = false;                         // a new one is on its way
    bool AsyncProcessing = false, GraphLoaded = false;  // for the graph's owner

private:
    template <class Spread> int HandOutStamp(const Spread& spread);
    bool IsRefused() const;
    template <class Visit> void ForEachTriggerNode(const Visit& visit) const;
};

}  // namespace Orvik::EditorUtils::NodeEditor
