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
// Nodes and ports live as long as their graph. All users of a graph file share one instance; Content::CopyOf() returns a separate one.
namespace Orvik::EditorUtils::NodeEditor {
class Node;
class NodeGraph;

enum class PortDirection : std::uint8_t { Input, Output };

class Port {
public:
    Port(Node& node, std::string fieldName, PortDirection direction, bool isDynamic)
        : _node(node), _name(std::move(fieldName)), _direction(direction), _isDynamic(isDynamic) {}
    Port(const Port&) = delete;
    Port& operator=(const Port&) = delete;

    Node& GetNode() const { return _node; }
    const std::string& Name() const { return _name; }
    bool IsInput() const { return _direction == PortDirection::Input; }
    bool IsOutput() const { return _direction == PortDirection::Output; }
    bool IsDynamic() const { return _isDynamic; }
    bool IsConnected() const { return !_connections.empty(); }
    int ConnectionCount() const { return static_cast<int>(_connections.size()); }
    Port& ConnectedPort(int index) const { return *_connections.at(static_cast<std::size_t>(index)); }  // the port at the other end
    bool IsConnectedTo(const Port& other) const;

private:
    friend class NodeGraph;
    Node& _node;
    std::string _name;
    PortDirection _direction;
    bool _isDynamic;
    std::vector<Port*> _connections;
};

// Derived classes add their static ports in the constructor. Dynamic ports can be added to single nodes later.
class Node {
public:
    static void Describe(Engine::TypeBuilder<Node>&) {}
    Node() = default;
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;
    virtual ~Node() = default;

    NodeGraph* Graph() const { return _graph.Get(); }
    const std::deque<Port>& Ports() const { return _ports; }
    Port* GetPort(std::string_view fieldName);  // null if there is no port with this name
    Port& AddDynamicPort(std::string fieldName, PortDirection direction) { return AddPort(std::move(fieldName), direction, true); }

    virtual Engine::Value GetValue(const Port& /*port*/) const { return {}; }  // the current value of an output
    // Called on both nodes of a connection. OnRemoveConnection() receives the port of this node.
    virtual void OnCreateConnection(Port& /*from*/, Port& /*to*/) {}
    virtual void OnRemoveConnection(Port& /*port*/) {}

protected:
    Port& AddStaticPort(std::string fieldName, PortDirection direction) { return AddPort(std::move(fieldName), direction, false); }

private:
    friend class NodeGraph;
    Port& AddPort(std::string fieldName, PortDirection direction, bool isDynamic);  // throws a DuplicateKeyError if the name exists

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
    // Does nothing if the ports are connected already. Throws an ArgumentError unless they are an output and an input of this graph.
    void Connect(Port& from, Port& to);
    void Disconnect(Port& from, Port& to);

private:
    struct Link {  // an authored connection between two ports, each written as "Node.Port"
        static void Describe(Engine::TypeBuilder<Link>& type);
        std::string From, To;
    };
    void Add(const std::string& name, std::shared_ptr<Node> node);
    void AddConnection(Port& from, Port& to);
    Port& PortAt(const std::string& path) const;
    void ConnectLoadedNodes();  // called when _Nodes and _Connections have been loaded

    NodeMap _Nodes;
    std::vector<Link> _Connections;
};

}  // namespace Orvik::EditorUtils::NodeEditor
