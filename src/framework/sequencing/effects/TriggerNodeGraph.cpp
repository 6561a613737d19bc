#include "framework/sequencing/effects/TriggerNodeGraph.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ScopeExit.h"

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
    TriggerNodeGraph* graph = CastTriggerNodeGraph();
    if (!graph) {
        Log::Error("[TriggerNode] graph is not TriggerNodeGraph! (in InvalidateAndUpdate)");
        return -1;
    }
    return graph->InvalidateAndUpdate(*this);
}

Stamps TriggerNode::GetStampsForPort(std::string_view) const { return {_nodeStamp, _dataStamp}; }
Stamps TriggerNode::TryGetValidValue(const Port& port, Value& value) {
    // If the connections form a cycle, UpdateData() calls this function again. The inner call returns the value without an update.
    if (!_isUpdating) {
        _isUpdating = true;
        const ScopeExit resetFlag([this] { _isUpdating = false; });  // also if UpdateData() throws
        UpdateData(port);
    }
    value = GetValue(port);
    return GetStampsForPort(port);
}
std::optional<Stamps> TriggerNode::ReadInput(std::string_view portName, Value& value) {
    const Port* input = GetPort(portName);
    if (!input || !input->IsConnected()) return std::nullopt;
    const Port& source = input->ConnectedPort(0);
    auto* sourceNode = dynamic_cast<TriggerNode*>(&source.GetNode());
    if (!sourceNode || !source.IsOutput()) return std::nullopt;
    return sourceNode->TryGetValidValue(source, value);
}

// ---- Triggers

void TriggerNode::TriggerOutput(std::string_view portName, TriggerType triggerType, const Value& param) {
    const Port* port = GetPort(portName);
    if (port && port->IsOutput()) TriggerNodePort(*port, triggerType, param);
}
void TriggerNode::TriggerOutputDataChanged(std::string_view portName, const Value& customParam) {
    const Value param = customParam.IsNull() ? Value(GetStampsForPort(portName)) : customParam;
    TriggerOutput(portName, TriggerType::NodeDataChanged, param);
}
void TriggerNode::TriggerAllOutputs(TriggerType triggerType, const Value& param) {
    for (const bool isDynamic : {false, true}) {            // triggers the static outputs first, then the dynamic outputs
        for (std::size_t i = 0; i < Ports().size(); ++i) {  // not a range-based loop: a trigger may add ports
            const Port& port = Ports()[i];
            if (port.IsOutput() && port.IsDynamic() == isDynamic) TriggerNodePort(port, triggerType, param);
        }
    }
}
void TriggerNode::TriggerNodePort(const Port& port, TriggerType triggerType, const Value& param) {
    for (int i = 0; i < port.ConnectionCount(); ++i) {
        const Port& connectedPort = port.ConnectedPort(i);
        auto* connectedNode = dynamic_cast<TriggerNode*>(&connectedPort.GetNode());
        if (connectedNode) connectedNode->OnInputTriggered(connectedPort.Name(), triggerType, param);
    }
}

void TriggerNode::OnInputTriggered(std::string_view sourcePort, TriggerType type, const Value& param) {
    if (type == TriggerType::NodeDataChanged) OnInputDataChange(sourcePort, param);
    if (type == TriggerType::NodeStampChanged) ReceiveNodeStamp(sourcePort, param);
}
void TriggerNode::OnInputDataChange(std::string_view, const Value&) { ValidateData(); }
void TriggerNode::OnInputNodeStampChange(std::string_view, int nodeStamp) { SetNodeStamp(nodeStamp); }

static void WarnAboutMissingStamp(const TriggerNode& node, std::string_view sourcePort) {
    const Type* type = Type::Of(typeid(node));
    const std::string typeName(type ? type->ShortName() : "TriggerNode");
    Log::Warning("[" + typeName + "] Trigger of type NodeStampChanged from port '" + std::string(sourcePort) +
                 "' does not have NodeStamp in param");
}
void TriggerNode::ReceiveNodeStamp(std::string_view sourcePort, const Value& param) {
    const int* nodeStamp = param.As<int>();
    if (!nodeStamp) {
        WarnAboutMissingStamp(*this, sourcePort);
        return;
    }
    if (*nodeStamp != _nodeStamp) ApplyNewNodeStamp(sourcePort, *nodeStamp);  // in a cycle, the same stamp may arrive again
}
void TriggerNode::ApplyNewNodeStamp(std::string_view sourcePort, int nodeStamp) {
    // The node stamp is a version number. A new one means that the data of this node is outdated.
    switch (_stampChangeAction) {
        case StampChangeAction::PropagateToAllOutputs:
            SetNodeStampAndPropagate(nodeStamp);
            break;
        case StampChangeAction::DoNotPropagate:
            SetNodeStamp(nodeStamp);
            break;
        case StampChangeAction::Custom:
            OnInputNodeStampChange(sourcePort, nodeStamp);
            break;
        default:
            throw ArgumentRangeError("_stampChangeAction", static_cast<int>(_stampChangeAction));
    }
}

void TriggerNode::OnCreateConnection(Port&, Port& to) {
    if (&to.GetNode() != this) return;
    for (int i = 0; i < to.ConnectionCount(); ++i) {  // sends a trigger for each connection of the input, not only for the new one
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
    if (!UpdateData(/*outputPort=*/"")) return false;
    TriggerAllOutputs(TriggerType::NodeDataChanged);
    return true;
}
bool InputTriggerNode::UpdateData(std::string_view) {
    SetDataStamp(NodeStamp());
    return true;
}

// ---- The graph

// Creates a new stamp. The function assignStamp(newStamp) has to assign it to nodes.
template <class AssignStamp> int TriggerNodeGraph::AssignNewStamp(const AssignStamp& assignStamp) {
    const int newStamp = NodeStateStamp + 1;
    const bool wasUpdating = UpdatingStamp;
    const ScopeExit endUpdate([this, newStamp, wasUpdating] {  // also if a node throws
        NodeStateStamp = newStamp;
        UpdatingStamp = wasUpdating;
    });
    UpdatingStamp = true;
    assignStamp(newStamp);
    return newStamp;
}
bool TriggerNodeGraph::LogErrorIfUpdating() const {
    if (UpdatingStamp)
        Log::Error(
            "[TriggerNodeGraph] Stamp is currently being updated - new stamp can be created after previous update ends! "
            "(in InvalidateAndUpdate)");
    return UpdatingStamp;
}
template <class Function> void TriggerNodeGraph::ForEachTriggerNode(const Function& function) const {
    const NodeMap nodes = Nodes();  // a copy, because the function may add nodes to the graph
    for (const auto& [name, node] : nodes) {
        auto* triggerNode = dynamic_cast<TriggerNode*>(node.get());
        if (triggerNode) function(*triggerNode);
    }
}

int TriggerNodeGraph::InvalidateAndUpdate(TriggerNode& invalidatedNode) {
    if (LogErrorIfUpdating()) return -1;
    const int stamp = AssignNewStamp([&](int newStamp) { invalidatedNode.SetNodeStampAndPropagate(newStamp); });
    invalidatedNode.ValidateData();
    return stamp;
}
int TriggerNodeGraph::InvalidateNodes(std::span<TriggerNode* const> invalidatedNodes) {
    return AssignNewStamp([&](int newStamp) {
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
    return AssignNewStamp([&](int newStamp) {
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
