#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "framework/sequencing/effects/TriggerNodeGraph.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::EditorUtils::NodeEditor;

namespace {

class NumberNode : public InputTriggerNode {
public:
    static void Describe(TypeBuilder<NumberNode>& type) { type.Base<InputTriggerNode>().Field<&NumberNode::Number>("Value"); }
    NumberNode() { AddStaticPort("Value", PortDirection::Output); }
    Value GetValue(const Port&) const override { return Number; }
    int Number = 0;
};

class SumNode : public TriggerNode {
public:
    static void Describe(TypeBuilder<SumNode>& type) { type.Base<TriggerNode>(); }
    SumNode() {
        AddStaticPort("A", PortDirection::Input);
        AddStaticPort("B", PortDirection::Input);
        AddStaticPort("Sum", PortDirection::Output);
    }
    Value GetValue(const Port&) const override { return Sum; }
    bool ValidateData() override {
        if (IsDataValid()) return true;
        if (!UpdateData("Sum")) return false;
        TriggerOutputDataChanged("Sum");
        return true;
    }
    using TriggerNode::UpdateData;
    bool UpdateData(std::string_view) override {
        if (IsFailing) throw FormatError("error in UpdateData");
        int a = 0, b = 0;
        TryGetValidInputValue("A", a);
        TryGetValidInputValue("B", b, 100);
        Sum = a + b;
        SetDataStamp(NodeStamp());
        return true;
    }
    void Clear() override { Sum = 0; }
    int Sum = 0;
    bool IsFailing = false;
};

struct NodeGraphTest : testing::Test {
    NodeGraphTest() {
        RegisterType<NumberNode>();
        RegisterType<SumNode>();
        Graph = &Content::MakeCopy(*Content::Load<TriggerNodeGraph>("Graphs/Damage"));
    }
    template <class T = SumNode> T& Find(const std::string& name) const { return dynamic_cast<T&>(*Graph->FindNode(name)); }
    std::string NodeStamps() const {  // "212": the node stamps of three nodes
        std::string text;
        for (const auto& [name, node] : Graph->Nodes()) text += std::to_string(dynamic_cast<TriggerNode&>(*node).NodeStamp());
        return text;
    }
    TestWorld World;
    Ref<TriggerNodeGraph> Graph;
};

TEST_F(NodeGraphTest, AChangeInvalidatesAndUpdatesAllDependentNodes) {
    EXPECT_EQ(NodeStamps(), "111111");
    EXPECT_EQ(Find<NumberNode>("Strength").InvalidateAndUpdate(), 2);
    EXPECT_EQ(NodeStamps(), "212221") << "the node 'Shown' does not propagate new stamps";
    EXPECT_EQ(Find("Damage").Sum, 5);
    EXPECT_EQ(Find("Twice").Sum, 10);
    EXPECT_EQ(Find("Shown").Sum, 110) << "the input without connection must have its fallback value of 100";
    Find<NumberNode>("Bonus").Number = 7;
    EXPECT_EQ(Find<NumberNode>("Bonus").InvalidateAndUpdate(), 3);
    EXPECT_EQ(Find("Twice").Sum, 20);
    const Ref<TriggerNodeGraph> original = Content::Load<TriggerNodeGraph>("Graphs/Damage");
    EXPECT_EQ(dynamic_cast<SumNode&>(*original->FindNode("Twice")).Sum, 0) << "the copy must not change the original graph";

    int value = 1;
    EXPECT_EQ(Find("Last").TryGetValidInputValue("B", value, 9), Stamps::GetInvalid());
    EXPECT_EQ(value, 9);
    EXPECT_TRUE(Find("Damage").TryGetValidInputValue("B", value).IsValid());
    EXPECT_EQ(value, 7);
    std::string text = "x";
    EXPECT_TRUE(Find("Damage").TryGetValidInputValue("B", text, std::string("no text")).IsValid());
    EXPECT_EQ(text, "");
}

TEST_F(NodeGraphTest, ConnectingAndDisconnectingPortsInvalidatesNodes) {
    SumNode& damage = Find("Damage");
    Port& bonus = *Find<NumberNode>("Bonus").GetPort("Value");
    Graph->Disconnect(bonus, *damage.GetPort("B"));
    EXPECT_EQ(damage.Sum, 103);
    EXPECT_EQ(Graph->NodeStateStamp, 2);
    Graph->Connect(bonus, *damage.GetPort("B"));
    EXPECT_EQ(damage.Sum, 5);
    EXPECT_EQ(Graph->NodeStateStamp, 3);

    EXPECT_THROW(damage.AddDynamicPort("A", PortDirection::Output), DuplicateKeyError);
    EXPECT_THROW(Graph->Connect(*damage.GetPort("A"), *damage.GetPort("B")), ArgumentError);
    SumNode& nodeOfOtherGraph = Content::Make<TriggerNodeGraph>().AddNode<SumNode>("Other");
    EXPECT_THROW(Graph->Connect(bonus, *nodeOfOtherGraph.GetPort("A")), ArgumentError);
    EXPECT_EQ(Content::Make<NodeGraph>().AddNode<SumNode>("Lonely").InvalidateAndUpdate(), -1);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>{"[TriggerNode] graph is not TriggerNodeGraph! (in InvalidateAndUpdate)"});
}

TEST_F(NodeGraphTest, OnlyOneChangeCanBePropagatedAtATime) {
    struct NestedChangeNode : SumNode {  // tries to start another change while the first one is being propagated
        void OnInputTriggered(std::string_view sourcePort, TriggerType type, const Value& param) override {
            if (type == TriggerType::NodeStampChanged) NestedResult = InvalidateAndUpdate();
            if (IsFailing) throw FormatError("error in OnInputTriggered");
            SumNode::OnInputTriggered(sourcePort, type, param);
        }
        int NestedResult = 0;
    };
    auto& strength = Find<NumberNode>("Strength");
    auto& nestedChangeNode = Graph->AddNode<NestedChangeNode>("NestedChange");
    Graph->Connect(*strength.GetPort("Value"), *nestedChangeNode.GetPort("A"));
    World.ConsumeWarnings();
    const int previousStamp = Graph->NodeStateStamp;
    EXPECT_EQ(strength.InvalidateAndUpdate(), previousStamp + 1);
    EXPECT_EQ(nestedChangeNode.NestedResult, -1);
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);

    nestedChangeNode.IsFailing = true;
    EXPECT_THROW(strength.InvalidateAndUpdate(), FormatError);
    nestedChangeNode.IsFailing = false;
    EXPECT_EQ(strength.InvalidateAndUpdate(), previousStamp + 3)
        << "after an exception, the next change must be possible and have a new stamp";

    TriggerNode* const changed[] = {&strength, &Find<NumberNode>("Bonus")};
    EXPECT_EQ(Graph->InvalidateNodes(changed), previousStamp + 4);
    EXPECT_FALSE(Find("Damage").IsDataValid());
    EXPECT_EQ(Graph->InvalidateAndTriggerNodes(changed), previousStamp + 5);
    EXPECT_TRUE(Find("Damage").IsDataValid());
    EXPECT_EQ(Graph->ClearAndInvalidateAll(), previousStamp + 6);
    EXPECT_EQ(Find("Damage").Sum, 0);
    Graph->UpdateAllNodes();
    EXPECT_EQ(Find("Twice").Sum, 10);

    Graph = Content::Load<TriggerNodeGraph>("Graphs/Ring");
    TriggerNode* const hen[] = {&Find("Hen")};
    Graph->InvalidateNodes(hen);
    EXPECT_EQ(NodeStamps(), "22") << "in a cycle, each node must get the stamp once";
    EXPECT_EQ(hen[0]->InvalidateAndUpdate(), 3) << "in a cycle, each node must be updated once";
    EXPECT_TRUE(hen[0]->IsDataValid() && Find("Egg").IsDataValid());

    World.ConsumeWarnings();
    hen[0]->OnInputTriggered("A", TriggerNode::TriggerType::NodeStampChanged, "no stamp");
    EXPECT_EQ(World.ConsumeWarnings(),
              std::vector<std::string>{"[SumNode] Trigger of type NodeStampChanged from port 'A' does not have NodeStamp in param"});
}

TEST_F(NodeGraphTest, ErrorsInAFileAreLoggedAndItsValidPartIsUsed) {
    const Ref<TriggerNodeGraph> graph = Content::Load<TriggerNodeGraph>("Graphs/Faulty");
    EXPECT_EQ(World.ConsumeWarnings(),
              (std::vector<std::string>{
                  "Graphs/Faulty.json:3: TriggerNodeGraph._Nodes[Strength].Value: a whole number is expected",
                  "Graphs/Faulty.json:4: TriggerNodeGraph._Nodes[Bonus]: unknown or unsuitable type 'NumbrNode'",
                  "Graphs/Faulty.json:5: TriggerNodeGraph._Nodes[Damage]._stampChangeAction: one of PropagateToAllOutputs, DoNotPropagate, "
                  "Custom is expected",
                  "Graphs/Faulty.json:7: TriggerNodeGraph._Connections[0]: an object or the list of its members is expected",
                  "Graphs/Faulty.json:8: TriggerNodeGraph._Connections[1]: there is no port 'Damage.C'",
                  "Graphs/Faulty.json:10: TriggerNodeGraph._Connections[3]: a connection leads from an output to an input",
                  "Graphs/Faulty.json:11: TriggerNodeGraph._Connections[4]: there is no port 'Strength'",
              }));
    EXPECT_TRUE(graph->FindNode("Damage")->GetPort("A")->IsConnected());
    EXPECT_FALSE(Content::MakeCopy(*graph).FindNode("Bonus"));
}

}  // namespace
