#include "framework/sequencing/effects/NodeGraph.h"

#include <algorithm>

#include "engine/content/InvalidItemsError.h"
#include "engine/core/Error.h"

using namespace Engine;

namespace Orvik::EditorUtils::NodeEditor {

bool Port::IsConnectedTo(const Port& other) const { return std::ranges::find(_connections, &other) != _connections.end(); }

Port* Node::GetPort(std::string_view portName) {
    const auto found = std::ranges::find(_ports, portName, &Port::Name);
    return found == _ports.end() ? nullptr : &*found;
}
Port& Node::AddPort(std::string portName, PortDirection direction, bool isDynamic) {
    if (GetPort(portName)) throw DuplicateKeyError("the node has a port '" + portName + "' already");
    return _ports.emplace_back(*this, std::move(portName), direction, isDynamic);
}

void NodeGraph::Describe(TypeBuilder<NodeGraph>& type) {
    type.Base<DataAsset>()
        .Field<&NodeGraph::_Nodes>("_Nodes")
        .Field<&NodeGraph::_Connections>("_Connections")
        .AfterFieldsLoaded<&NodeGraph::ConnectLoadedNodes>();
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

Port& NodeGraph::FindPort(const std::string& path) const {
    const std::size_t dotIndex = path.rfind('.');
    if (dotIndex != std::string::npos) {
        Node* node = FindNode(path.substr(0, dotIndex));
        Port* port = node ? node->GetPort(path.substr(dotIndex + 1)) : nullptr;
        if (port) return *port;
    }
    throw KeyNotFoundError("there is no port '" + path + "'");
}

void NodeGraph::AddLoadedNodes() {
    // Loading has filled _Nodes without calling Add(). Add the nodes again, so that each node knows its Graph().
    const NodeMap loadedNodes = std::exchange(_Nodes, {});
    for (const auto& [name, node] : loadedNodes)
        if (node) Add(name, node);  // the node is null if, for example, its class is unknown
}
void NodeGraph::ConnectLoadedNodes() {
    AddLoadedNodes();

    // Connect the ports. Invalid connections are removed, and reported together at the end.
    std::vector<Link> validConnections;
    std::vector<InvalidItemsError::Item> errors;
    for (std::size_t i = 0; i < _Connections.size(); ++i) {
        const Link& connection = _Connections[i];
        try {
            AddConnection(FindPort(connection.From), FindPort(connection.To));
            validConnections.push_back(connection);
        } catch (const std::exception& error) {
            errors.push_back({i, error.what()});
        }
    }
    _Connections = std::move(validConnections);
    if (!errors.empty()) throw InvalidItemsError("_Connections", std::move(errors));
}

}  // namespace Orvik::EditorUtils::NodeEditor
