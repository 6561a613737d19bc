#include "framework/sequencing/effects/TriggerNodeGraph.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"

using namespace Engine;

namespace Orvik::EditorUtils::NodeEditor {

// ---- Stamps and data

void TriggerNode::Describe(TypeBuilder<TriggerNode>& type) {
    type.Base<Node>().Field<&TriggerNode::_stampChangeAction>("_stampChangeAction");
}

void TriggerNode::SetNodeStampAndPropagate(int nodeStamp) {
    SetNodeStamp(nodeStamp);
    TriggerAllOutputs(TriggerType::NodeStampChanged, nodeStamp);
}
TriggerNodeGraph* TriggerNode::CastTriggerNodeGraph() const { return Cast<TriggerNodeGraph>(Graph()); }
int TriggerNode::InvalidateAndUpdate() {
    if (TriggerNodeGraph* graph = CastTriggerNodeGraph()) return graph->InvalidateAndUpdate(*this);
    Log::Error("[TriggerNode] graph is not TriggerNodeGraph! (in InvalidateAndUpdate)");
    return -1;
}

Stamps TriggerNode::GetStampsForPort(std::string_view) const { return {_nodeStamp, _dataStamp}; }
Stamps TriggerNode::TryGetValidValue(const Port& port, Value& value) {
    if (!_isUpdating) {
        struct Guard {  // resets the flag even if UpdateData() throws
            bool& IsUpdating;
            ~Guard() { IsUpdating = false; }
        } guard{_isUpdating};
        _isUpdating = true;
        UpdateData(port);
    }
    value = GetValue(port);
    return GetStampsForPort(port);
}
std::optional<Stamps> TriggerNode::PullInput(std::string_view fieldName, Value& value) {
    const Port* port = GetPort(fieldName);
    if (!port || !port->IsConnected()) return {};
    const Port& source = port->ConnectedPort(0);
    auto* node = dynamic_cast<TriggerNode*>(&source.GetNode());
    if (!node || !source.IsOutput()) return {};
    return node->TryGetValidValue(source, value);
}

// ---- Triggers

void TriggerNode::TriggerOutput(std::string_view portName, TriggerType triggerType, const Value& param) {
    if (const Port* port = GetPort(portName); port && port->IsOutput()) TriggerNodePort(*port, triggerType, param);
}
void TriggerNode::TriggerOutputDataChanged(std::string_view portName, const Value& customParam) {
    TriggerOutput(portName, TriggerType::NodeDataChanged, customParam.IsNull() ? Value(GetStampsForPort(portName)) : customParam);
}
void TriggerNode::TriggerAllOutputs(TriggerType triggerType, const Value& param) {
    for (const bool isDynamic : {false, true}) {            // static ports first
        for (std::size_t i = 0; i < Ports().size(); ++i) {  // by index, because a trigger may add ports
            const Port& port = Ports()[i];
            if (port.IsOutput() && port.IsDynamic() == isDynamic) TriggerNodePort(port, triggerType, param);
        }
    }
}
void TriggerNode::TriggerNodePort(const Port& port, TriggerType triggerType, const Value& param) {
    for (int i = 0; i < port.ConnectionCount(); ++i) {
        const Port& connected = port.ConnectedPort(i);
        if (auto* node = dynamic_cast<TriggerNode*>(&connected.GetNode())) node->OnInputTriggered(connected.Name(), triggerType, param);
    }
}

void TriggerNode::OnInputTriggered(std::string_view sourcePort, TriggerType type, const Value& param) {
    if (type == TriggerType::NodeDataChanged) OnInputDataChange(sourcePort, param);
    if (type == TriggerType::NodeStampChanged) HandleNodeStamp(sourcePort, param);
}
void TriggerNode::OnInputDataChange(std::string_view, const Value&) { ValidateData(); }
void TriggerNode::OnInputNodeStampChange(std::string_view, int nodeStamp) { SetNodeStamp(nodeStamp); }

// Ignores a stamp that the node already has. So each node passes a stamp on only once, even if the connections form a cycle.
void TriggerNode::HandleNodeStamp(std::string_view sourcePort, const Value& param) {
    const int* stamp = param.As<int>();
    if (!stamp) {
        const Type* type = Type::Of(typeid(*this));
        Log::Warning("[" + std::string(type ? type->ShortName() : "TriggerNode") + "] Trigger of type NodeStampChanged from port '" +
                     std::string(sourcePort) + "' does not have NodeStamp in param");
        return;
    }
    if (*stamp == _nodeStamp) return;
    switch (_stampChangeAction) {
        case StampChangeAction::PropagateToAllOutputs:
            return SetNodeStampAndPropagate(*stamp);
        case StampChangeAction::DoNotPropagate:
            return SetNodeStamp(*stamp);
        case StampChangeAction::Custom:
            return OnInputNodeStampChange(sourcePort, *stamp);
    }
    throw ArgumentRangeError("_stampChangeAction", static_cast<int>(_stampChangeAction));
}

void TriggerNode::OnCreateConnection(Port&, Port& to) {
    if (&to.GetNode() != this) return;
    for (int i = 0; i < to.ConnectionCount(); ++i) {
        OnInputTriggered(to.Name(), TriggerType::Connected);
        InvalidateAndUpdate();
    }
}
void TriggerNode::OnRemoveConnection(Port& port) {
    if (!port.IsInput()) return;
    OnInputTriggered(port.Name(), TriggerType::Disconnected);
    InvalidateAndUpdate();
}

bool InputTriggerNode::ValidateData() {
    if (!UpdateData("")) return false;
    TriggerAllOutputs(TriggerType::NodeDataChanged);
    return true;
}
bool InputTriggerNode::UpdateData(std::string_view) {
    SetDataStamp(NodeStamp());
    return true;
}

// ---- The graph

template <class Distribute> int TriggerNodeGraph::DistributeNewStamp(const Distribute& distribute) {
    struct Guard {  // ends the update even if a node throws
        TriggerNodeGraph& Graph;
        int NewStamp;
        bool WasUpdating;
        ~Guard() {
            Graph.NodeStateStamp = NewStamp;
            Graph.UpdatingStamp = WasUpdating;
        }
    };
    const int newStamp = NodeStateStamp + 1;
    const Guard guard{*this, newStamp, UpdatingStamp};
    UpdatingStamp = true;
    distribute(newStamp);
    return newStamp;
}
bool TriggerNodeGraph::LogErrorIfUpdating() const {
    if (UpdatingStamp)
        Log::Error(
            "[TriggerNodeGraph] Stamp is currently being updated - new stamp can be created after previous update ends! "
            "(in InvalidateAndUpdate)");
    return UpdatingStamp;
}
template <class Visit> void TriggerNodeGraph::ForEachTriggerNode(const Visit& visit) const {
    for (const auto& [name, node] : NodeMap(Nodes()))  // a copy, because a node may add others
        if (auto* triggerNode = dynamic_cast<TriggerNode*>(node.get())) visit(*triggerNode);
}

int TriggerNodeGraph::InvalidateAndUpdate(TriggerNode& invalidatedNode) {
    if (LogErrorIfUpdating()) return -1;
    const int stamp = DistributeNewStamp([&](int newStamp) { invalidatedNode.SetNodeStampAndPropagate(newStamp); });
    invalidatedNode.ValidateData();
    return stamp;
}
int TriggerNodeGraph::InvalidateNodes(std::span<TriggerNode* const> invalidatedNodes) {
    return DistributeNewStamp([&](int newStamp) {
        for (TriggerNode* node : invalidatedNodes) node->SetNodeStampAndPropagate(newStamp);
    });
}
int TriggerNodeGraph::InvalidateAndTriggerNodes(std::span<TriggerNode* const> invalidatedNodes) {
    const int stamp = InvalidateNodes(invalidatedNodes);
    for (TriggerNode* node : invalidatedNodes) node->ValidateData();
    return stamp;
}
int TriggerNodeGraph::ClearAndInvalidateAll() {
    if (LogErrorIfUpdating()) return -1;
    return DistributeNewStamp([&](int newStamp) {
        ForEachTriggerNode([&](TriggerNode& node) {
            node.Clear();
            node.SetNodeStamp(newStamp);
        });
    });
}
void TriggerNodeGraph::UpdateAllNodes() {
    ForEachTriggerNode([](TriggerNode& node) { node.ValidateData(); });
}

}  // namespace Orvik::EditorUtils::NodeEditor
