#include "framework/sequencing/effects/NodeGraph.h"

#include <algorithm>

#include "engine/content/InvalidItemsError.h"
#include "engine/core/Error.h"

using namespace Engine;

namespace Orvik::EditorUtils::NodeEditor {

bool Port::IsConnectedTo(const Port& other) const { return std::ranges::find(_connections, &other) != _connections.end(); }

Port* Node::GetPort(std::string_view fieldName) {
    const auto found = std::ranges::find(_ports, fieldName, &Port::Name);
    return found == _ports.end() ? nullptr : &*found;
}
Port& Node::AddPort(std::string fieldName, PortDirection direction, bool isDynamic) {
    if (GetPort(fieldName)) throw DuplicateKeyError("the node has a port '" + fieldName + "' already");
    return _ports.emplace_back(*this, std::move(fieldName), direction, isDynamic);
}

void NodeGraph::Describe(TypeBuilder<NodeGraph>& type) {
    type.Base<DataAsset>()
        .Field<&NodeGraph::_Nodes>("_Nodes")
        .Field<&NodeGraph::_Connections>("_Connections")
        .AfterFill<&NodeGraph::ConnectLoadedNodes>();
}
void NodeGraph::Link::Describe(TypeBuilder<Link>& type) { type.Field<&Link::From>("From").Field<&Link::To>("To"); }

Node* NodeGraph::FindNode(const std::string& name) const {
    const std::shared_ptr<Node>* node = _Nodes.Find(name);
    return node ? node->get() : nullptr;
}
void NodeGraph::Add(const std::string& name, std::shared_ptr<Node> node) {
    if (_Nodes.Find(name)) throw DuplicateKeyError("the graph has a node '" + name + "' already");
    node->_graph = this;
    _Nodes[name] = std::move(node);
}

// ---- Connections

void NodeGraph::AddConnection(Port& from, Port& to) {
    if (!from.IsOutput() || !to.IsInput()) throw ArgumentError("to", "a connection leads from an output to an input");
    if (from.GetNode().Graph() != this || to.GetNode().Graph() != this)
        throw ArgumentError("to", "both ports of a connection have to belong to this graph");
    from._connections.push_back(&to);
    to._connections.push_back(&from);
}
void NodeGraph::Connect(Port& from, Port& to) {
    if (from.IsConnectedTo(to)) return;
    AddConnection(from, to);
    from.GetNode().OnCreateConnection(from, to);
    to.GetNode().OnCreateConnection(from, to);
}
void NodeGraph::Disconnect(Port& from, Port& to) {
    if (!from.IsConnectedTo(to)) return;
    std::erase(from._connections, &to);
    std::erase(to._connections, &from);
    from.GetNode().OnRemoveConnection(from);
    to.GetNode().OnRemoveConnection(to);
}

Port& NodeGraph::PortAt(const std::string& path) const {
    const std::size_t dot = path.rfind('.');
    Node* node = FindNode(path.substr(0, dot));
    Port* port = node && dot != path.npos ? node->GetPort(path.substr(dot + 1)) : nullptr;
    if (!port) throw KeyNotFoundError("there is no port '" + path + "'");
    return *port;
}

void NodeGraph::ConnectLoadedNodes() {
    const NodeMap nodes = std::exchange(_Nodes, {});
    for (const auto& [name, node] : nodes)
        if (node) Add(name, node);  // null if the class of the node is unknown

    std::vector<Link> links;
    std::vector<InvalidItemsError::Item> errors;
    for (std::size_t i = 0; i < _Connections.size(); ++i) {
        try {
            AddConnection(PortAt(_Connections[i].From), PortAt(_Connections[i].To));
            links.push_back(_Connections[i]);
        } catch (const std::exception& error) {
            errors.push_back({i, error.what()});
        }
    }
    _Connections = std::move(links);
    if (!errors.empty()) throw InvalidItemsError("_Connections", std::move(errors));
}

}  // namespace Orvik::EditorUtils::NodeEditor
