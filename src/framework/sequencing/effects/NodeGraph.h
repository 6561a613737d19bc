#pragma once
#include <deque>
#include <memory>

#include "engine/content/DataAsset.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"

// A graph of nodes that compute values from the values of other nodes. A node has named ports; connections lead from outputs to inputs:
//
//     { "type": "TriggerNodeGraph",
//       "_Nodes": { "Strength": { "type": "NumberNode", "Value": 3 }, "Damage": { "type": "SumNode" } },
//       "_Connections": [ ["Strength.Value", "Damage.A"] ] }
//
// Content::Load() returns the same graph to all users of a file; Content::MakeCopy() creates a separate graph.
namespace Orvik::EditorUtils::NodeEditor {
class Node;
class NodeGraph;

enum class PortDirection : std::uint8_t { Input, Output };

class Port {
public:
    Port(Node& node, std::string portName, PortDirection direction, bool isDynamic)
        : _node(node), _name(std::move(portName)), _direction(direction), _isDynamic(isDynamic) {}
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;

    Node& GetNode() const { return _node; }
    const std::string& Name() const { return _name; }
    bool IsInput() const { return _direction == PortDirection::Input; }
    bool IsOutput() const { return _direction == PortDirection::Output; }
    bool IsDynamic() const { return _isDynamic; }
    bool IsConnected() const { return !_connections.empty(); }
    int ConnectionCount() const { return static_cast<int>(_connections.size()); }
    // Returns the port at the other end of a connection; index is the index of the connection.
    Port& ConnectedPort(int index) const { return *_connections.at(static_cast<std::size_t>(index)); }
    bool IsConnectedTo(const Port& other) const;

private:
    friend class NodeGraph;
    Node& _node;
    std::string _name;
    PortDirection _direction;
    bool _isDynamic;
    std::vector<Port*> _connections;
};

// The constructors of derived classes add the static ports, which all nodes of a class have. Dynamic ports can be added to a node later.
class Node {
public:
    static void Describe(Engine::TypeBuilder<Node>&) {}
    Node() = default;
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;
    virtual ~Node() = default;

    NodeGraph* Graph() const { return _graph.Get(); }
    const std::deque<Port>& Ports() const { return _ports; }
    Port* GetPort(std::string_view portName);  // returns null if there is no port with this name
    Port& AddDynamicPort(std::string portName, PortDirection direction) {
        return AddPort(std::move(portName), direction, /*isDynamic=*/true);
    }

    virtual Engine::Value GetValue(const Port& /*port*/) const { return {}; }  // returns the current value of an output

    // NodeGraph::Connect() and Disconnect() call these functions on both nodes. Loading a graph from a file does not call them.
    // OnRemoveConnection() receives the port that belongs to this node.
    virtual void OnCreateConnection(Port& /*from*/, Port& /*to*/) {}
    virtual void OnRemoveConnection(Port& /*port*/) {}

protected:
    Port& AddStaticPort(std::string portName, PortDirection direction) {
        return AddPort(std::move(portName), direction, /*isDynamic=*/false);
    }

private:
    friend class NodeGraph;
    Port& AddPort(std::string portName, PortDirection direction, bool isDynamic);  // throws a DuplicateKeyError if a port has this name

    Engine::Ref<NodeGraph> _graph;
    std::deque<Port> _ports;
};

class NodeGraph : public Engine::DataAsset {
public:
    using NodeMap = Engine::OrderedMap<std::string, std::shared_ptr<Node>>;
    static void Describe(Engine::TypeBuilder<NodeGraph>& type);

    const NodeMap& Nodes() const { return _Nodes; }
    Node* FindNode(const std::string& name) const;
    template <class T> T& AddNode(const std::string& name) {
        auto node = std::make_shared<T>();
        T& added = *node;
        Add(name, std::move(node));
        return added;
    }
    // Does nothing if the ports are already connected. Throws an ArgumentError unless the connection leads from an output to an input, and
    // both ports belong to this graph.
    void Connect(Port& from, Port& to);
    void Disconnect(Port& from, Port& to);

private:
    struct Link {  // a connection in a content file; From and To have the form "Node.Port"
        static void Describe(Engine::TypeBuilder<Link>& type);
        std::string From, To;
    };
    void Add(const std::string& name, std::shared_ptr<Node> node);
    void AddConnection(Port& from, Port& to);
    Port& FindPort(const std::string& path) const;  // path is "Node.Port"; throws a KeyNotFoundError if there is no such port
    void AddLoadedNodes();
    void ConnectLoadedNodes();  // called when _Nodes and _Connections have been loaded

    NodeMap _Nodes;
    std::vector<Link> _Connections;
};

}  // namespace Orvik::EditorUtils::NodeEditor
