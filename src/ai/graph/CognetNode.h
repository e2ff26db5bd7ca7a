#pragma once
#include "ai/graph/elements/AiUtility.h"
#include "ai/graph/structure/ComponentNode.h"

namespace PlixModules::PlixCognet {

/// A place that a graph's walk passes. What it holds hangs below it.
class CognetNode : public ComponentNode, public IAiGraphElement {
public:
    bool expanded = true;  ///< These two serve editors.
    ref<AiGraphElement> selectedElement;
    std::string description;
    ref<PlixCognet::AiGraph> aiGraph;

    const std::string& Name() const override { return _name.empty() ? simpleTypeName(*this) : _name; }

    void Name(const std::string& value) override { _name = value; }

    std::string Description() const override { return description; }

    void Description(const std::string& value) override { description = value; }

    ref<PlixCognet::AiGraph> AiGraph() const override { return aiGraph; }

    void AiGraph(ref<PlixCognet::AiGraph> value) override { aiGraph = value; }

    ref<IContext> Context() const override { return context; }

    void Context(ref<IContext>) override;

    ref<::sceneObject> sceneObject() const override { return &object(); }

    bool Enabled() const override { return true; }

    void RemoveNulls() override {}

    void UpdateReferences() override {}

    void UpdateSceneObjectName() override;

    ref<IAiGraphElement> GetParentGraphElement() const override { return {}; }

    virtual int OutputsCount() const = 0;
    virtual ref<CognetNode> GetConnectedNode(int outputIndex) const;  ///< Empty when that port leads nowhere.
    bool IsRoot() const;

    void Remove(bool destroy) {
        if (destroy) Destroy();
    }

    bool Destroy();
    void Init() override;

    anyValue GetValue(const NodePort&) override { return {}; }  ///< Its ports only lead on.

    virtual void linkElements() = 0;  ///< Collects its children in order, and the connections that its settings name.

protected:
    void RemoveElement(const ref<IAiGraphElement>&, bool withObject);
    void connectOutput(int outputIndex, const ref<CognetNode>& to);
    void clearSettingConnections();  ///< Those that settings name.
    ref<IContext> context;
};

/// Goes on where the best of its stage's utilities leads. The stage hangs on its object or right below.
class StageNode : public CognetNode {
public:
    ref<Stage> stage;

    ref<IContext> Context() const override { return stage ? stage->Context() : ref<IContext>(); }

    void Context(ref<IContext>) override;

    elements ChildGraphElements() const override { return stage ? stage->ChildGraphElements() : elements(); }

    int OutputsCount() const override { return stage ? static_cast<int>(stage->utilities.size()) : 0; }

    void AssignSubSelement(ref<IAiGraphElement>) override;
    void RemoveSubElement(ref<IAiGraphElement>, bool destroy) override;
    elements GetAllGraphElements() override;
    elements GetChildGraphElements() override;

    std::vector<const classInfo*> GetAssignableSubElementTypes() const override { return {&classOf<AiUtility>()}; }

    int GetIndexOfUtility(const ref<AiUtility>&) const;  ///< -1: it is none of them.
    void PassGraphReferenceToAllElements();
    void Init() override;
    void linkElements() override;
};

class FirstUtilityWinsStageNode : public StageNode {};

class HighestUtilityWinsStageNode : public StageNode {};

/// Goes one way when its scorer answers anything but 0, or when it has none, and another way when it is 0.
class ConditionNode : public CognetNode {
public:
    ref<AiScorer> scorer;
    std::vector<ref<AiTask>> trueTasks, falseTasks;  ///< Name only the second ones; all other tasks below it are true tasks.
    ref<CognetNode> whenTrue, whenFalse;             ///< Where the graph goes on.
    int lastWinner = -1;                             ///< 0: it was true.
    bool addingFalseTask = false;                    ///< Where new tasks go.

    elements ChildGraphElements() const override;

    int OutputsCount() const override { return 2; }

    void AssignSubSelement(ref<IAiGraphElement>) override;
    void RemoveSubElement(ref<IAiGraphElement>, bool destroy) override;
    std::vector<const classInfo*> GetAssignableSubElementTypes() const override;
    void linkElements() override;

private:
    void addTask(AiTask&);
    void setGraphAndContext(const ref<IAiGraphElement>&);
};

/// Hands the walk over to another graph.
class GraphNode : public CognetNode {
public:
    ref<PlixCognet::AiGraph> graphReference;  ///< A template; in a running graph its own copy.

    ref<IContext> Context() const override;
    void Context(ref<IContext>) override;

    void Init() override {}

    elements ChildGraphElements() const override { return {}; }

    int OutputsCount() const override { return 0; }

    void AssignSubSelement(ref<IAiGraphElement>) override {}

    void RemoveSubElement(ref<IAiGraphElement>, bool) override {}

    elements GetChildGraphElements() override { return {}; }

    std::vector<const classInfo*> GetAssignableSubElementTypes() const override { return {}; }

    void linkElements() override {}
};

}
