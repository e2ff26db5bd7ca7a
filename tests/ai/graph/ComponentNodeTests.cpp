#include "ai/graph/structure/NodeDataCache.h"
#include "tests/support/plainNode.h"
#include "tests/support/testScene.h"

using namespace PlixModules::PlixCognet;

static const NodeDataCache::portRegistration plainPorts("plainNode",
        {{"in", "float", InputAttribute(), {}}, {"out", "float", {}, OutputAttribute(ConnectionType::Override)},
                {"many", "float", {}, OutputAttribute()}});

class nodes : public testScene {
protected:
    ref<ComponentNodeGraph> graph;
    ref<plainNode> a, b, c;

    void SetUp() override {
        graph = world().create("graph")->add<ComponentNodeGraph>();
        a = graph->AddNode<plainNode>(), b = graph->AddNode<plainNode>(), c = graph->AddNode<plainNode>();
    }
};

TEST_F(nodes, connectTheirPorts) {
    NodePort &out = *a->GetPort("out"), &many = *a->GetPort("many"), &in = *b->GetPort("in"), &other = *c->GetPort("in");
    out.Connect(&in);
    EXPECT_TRUE(out.IsConnectedTo(&in) && in.IsConnectedTo(&out) && a->connected == 1 && b->connected == 1);
    out.Connect(&other);
    EXPECT_FALSE(out.IsConnectedTo(&in) || in.IsConnected()) << "a new connection takes the old one's place";
    EXPECT_TRUE(out.IsConnectedTo(&other) && b->parted == 1);
    many.Connect(&in);
    many.Connect(&other);
    EXPECT_EQ(many.ConnectionCount(), 2);
    for (const char* const told : {"Cannot connect to null port", "Cannot connect port to self.", "Port already connected. ",
                 "Cannot connect two input connections"})
        expectLog(told);
    out.Connect(nullptr);
    out.Connect(&out);
    many.Connect(&in);
    in.Connect(&other);
    EXPECT_EQ(other.ConnectionCount(), 2);

    c->number = 5;
    many.ClearConnections();
    b->GetPort("many")->Connect(a->GetPort("in"));
    c->GetPort("many")->Connect(a->GetPort("in"));
    c->GetPort("out")->Connect(a->GetPort("in"));
    EXPECT_EQ(a->GetPort("in")->GetInputSum(-1.f), 11);
    EXPECT_EQ(b->GetPort("in")->GetInputSum(-1.f), -1);
    EXPECT_EQ(a->GetInputValue("in", 9.f).asFloat, 1);
    EXPECT_EQ(b->GetInputValue("in", 9.f).asFloat, 9);
    world().destroyNow(b);
    const auto values = a->GetInputValues("in", {});
    ASSERT_EQ(values.size(), 3u);
    EXPECT_TRUE(values[0].asFloat == 5 && values[1].asFloat == 5 && values[2].kind == anyValue::none)
            << "who is gone leaves an empty place at the end";
    EXPECT_EQ(a->GetPort("in")->ConnectionCount(), 2);
}

TEST_F(nodes, haveTheDeclaredPortsAndThoseAddedByHand) {
    EXPECT_EQ(a->AddInstanceOutput(nullptr)->fieldName(), "instanceInput_0");
    EXPECT_EQ(a->AddInstanceInput(nullptr)->fieldName(), "instanceInput_1");
    expectLog("Port 'in' already exists in graph");
    a->AddInstanceInput(nullptr, ConnectionType::Multiple, "in");
    EXPECT_THROW(a->RemoveInstancePort("none"), std::invalid_argument);
    EXPECT_THROW(a->RemoveInstancePort("in"), std::invalid_argument);
    a->GetPort("many")->Connect(b->GetPort("in"));
    a->GetPort("out")->Connect(b->GetPort("in"));
    a->GetPort("out")->_connectionType = ConnectionType::Multiple;  // as of an older version
    a->ports.add(std::make_shared<NodePort>(*a->GetPort("many"), a))._fieldName = "gone";
    a->ports.keys.back() = "gone";
    a->UpdateStaticPorts();
    EXPECT_FALSE(a->GetPort("out")->IsConnected()) << "it was made anew";
    EXPECT_TRUE(a->GetPort("many")->IsConnected() && !a->HasPort("gone") && a->HasPort("instanceInput_0"));
    a->ports.keys.push_back("alone");
    EXPECT_THROW(a->UpdateStaticPorts(), std::runtime_error);
}

TEST_F(nodes, comeAndGoWithTheirGraph) {
    a->GetPort("out")->Connect(b->GetPort("in"));
    graph->MoveNodeToTop(a);
    EXPECT_EQ(graph->nodes.back(), a);
    const auto copy = graph->Copy();
    const auto& ofA = *dynamic_cast<plainNode*>(copy->nodes.back().get());
    EXPECT_TRUE(ofA.GetPort("out")->IsConnectedTo(copy->nodes[0]->GetPort("in"))) << "its own, not the original's";
    a->number = 7;
    const auto like = graph->CopyNode(a);
    EXPECT_TRUE(dynamic_cast<plainNode&>(*like).number == 1 && !like->GetPort("out")->IsConnected());
    graph->RemoveNode(a);
    EXPECT_FALSE(b->GetPort("in")->IsConnected());
    frames(1);
    EXPECT_TRUE(!a && graph->NodesCount() == 3);
    world().destroyNow(graph);
    frames(1);
    EXPECT_FALSE(b);
}

TEST_F(nodes, mayBeAssets) {
    static const NodeDataCache::portRegistration ports("plainAssetNode",
            {{"in", "float", InputAttribute(), {}}, {"out", "float", {}, OutputAttribute()}});
    NodeDataCache::BuildCache();
    const auto sheet = asset::make<NodeGraph>("sheet");
    const auto& type = classOf<plainAssetNode>();
    const auto from = sheet->AddNode(type), to = sheet->AddNode(type);
    from->GetPort("out")->Connect(to->GetPort("in"));
    dynamic_cast<plainAssetNode&>(*from).number = 5;
    const auto copy = sheet->Copy();
    EXPECT_TRUE(copy->nodes[0]->GetPort("out")->IsConnectedTo(copy->nodes[1]->GetPort("in"))
            && !copy->nodes[0]->GetPort("out")->IsConnectedTo(to->GetPort("in")));
    const auto alone = sheet->CopyNode(from);
    EXPECT_TRUE(dynamic_cast<plainAssetNode&>(*alone).number == 5 && !alone->GetPort("out")->IsConnected());
    expectLog("No GetValue(NodePort port) override defined for plainAssetNode");
    to->GetPort("in")->GetInputValue();
    sheet->RemoveNode(to);
    EXPECT_TRUE(!to && !from->GetPort("out")->IsConnected());
    asset::discard(sheet);
    asset::discard(copy);
    EXPECT_FALSE(from || alone);
}
