#pragma once
#include "ai/graph/structure/ComponentNode.h"
#include "ai/graph/structure/NodeGraph.h"

/// Only for tests: a node with a number for whoever asks.
class plainNode : public PlixModules::PlixCognet::ComponentNode {
public:
    float number = 1;
    int connected = 0, parted = 0;

    anyValue GetValue(const PlixModules::PlixCognet::NodePort&) override { return number; }

    void OnCreateConnection(PlixModules::PlixCognet::NodePort&, PlixModules::PlixCognet::NodePort&) override { ++connected; }

    void OnRemoveConnection(PlixModules::PlixCognet::NodePort&) override { ++parted; }
};

/// Only for tests: the same as an asset.
class plainAssetNode : public PlixModules::PlixCognet::Node {
public:
    float number = 1;
};
