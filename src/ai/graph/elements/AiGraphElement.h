#pragma once
#include "ai/graph/elements/IAiGraphElement.h"
#include "platform/scene/sceneObject.h"

namespace PlixModules::PlixCognet {

/// What hangs below the nodes of a graph, each on an object of its own: stages, utilities, scorers and tasks.
class AiGraphElement : public component, public IAiGraphElement {
public:
    bool enabled = true;           ///< Off: nobody asks it.
    std::string graphElementName;  ///< Its object's, unless it is set.
    std::string description;
    ref<PlixCognet::AiGraph> aiGraph;  ///< Whose part it is.

    const std::string& Name() const override { return graphElementName.empty() ? ToString() : graphElementName; }

    void Name(const std::string&) override;

    std::string Description() const override { return description.empty() ? DefaultDescription() : description; }

    void Description(const std::string& value) override { description = value; }

    elements ChildGraphElements() const override { return {}; }

    void RemoveNulls() override {}

    std::vector<const classInfo*> GetAssignableSubElementTypes() const override { return {}; }

    void AssignSubSelement(ref<IAiGraphElement>) override;

    virtual const std::string& ToString() const { return object().name; }

    ref<PlixCognet::AiGraph> AiGraph() const final { return aiGraph; }

    void AiGraph(ref<PlixCognet::AiGraph> value) final { aiGraph = value; }

    ref<IContext> Context() const final { return context; }

    void Context(ref<IContext>) final;

    ref<::sceneObject> sceneObject() const final { return &object(); }

    bool Enabled() const final { return enabled; }

    void Enabled(bool value) { enabled = value; }

    void UpdateReferences() final;
    void UpdateSceneObjectName() final;
    void RemoveSubElement(ref<IAiGraphElement>, bool destroy) override;
    ref<IAiGraphElement> GetParentGraphElement() const final;
    void Remove(bool destroy);  ///< From where it hangs.
    bool Destroy();

    /// The context as a T; empty when it is none.
    template <class T>
    ref<T> ContextAs() const {
        return as<T>(context);
    }

    /// The T that hangs on the context's object.
    template <class T>
    ref<T> GetComponentFromContext() const {
        const auto* const part = dynamic_cast<component*>(context.get());
        return part ? part->object().template get<T>() : ref<T>();
    }

protected:
    virtual std::string DefaultDescription() const { return {}; }  ///< The same for all of a kind.

    virtual void OnSubGraphElementRemoved(ref<IAiGraphElement>) {}

    virtual void OnContextUpdated() {}  ///< For elements to find what they need.

    virtual void Reset() {}

    virtual void removeFromLists(const ref<IAiGraphElement>&) {}  ///< Takes it out of its lists.

    void passContextTo(const ref<IAiGraphElement>&) const;  ///< To one that has just come.

    template <class T>
    void adopt(std::vector<ref<T>>& list, T& element) {
        element.aiGraph = aiGraph;
        list.push_back(&element);
    }

    ref<IContext> context;
};

}
