#pragma once
#include "ai/graph/contexts.h"

class classInfo;

namespace PlixModules::PlixCognet {

class AiGraph;

/// Whatever a graph consists of: its nodes and all that hangs below them.
class IAiGraphElement {
public:
    using elements = std::vector<ref<IAiGraphElement>>;
    virtual ~IAiGraphElement() = default;
    virtual const std::string& Name() const = 0;
    virtual void Name(const std::string&) = 0;
    virtual std::string Description() const = 0;
    virtual void Description(const std::string&) = 0;
    virtual ref<PlixCognet::AiGraph> AiGraph() const = 0;
    virtual void AiGraph(ref<PlixCognet::AiGraph>) = 0;
    virtual ref<IContext> Context() const = 0;
    virtual void Context(ref<IContext>) = 0;  ///< Hands it on to all below.
    virtual ref<::sceneObject> sceneObject() const = 0;
    virtual bool Enabled() const = 0;
    virtual elements ChildGraphElements() const = 0;
    virtual void RemoveNulls() = 0;
    virtual void UpdateReferences() = 0;  ///< Takes the children of its object that it does not know yet.
    virtual void UpdateSceneObjectName() = 0;
    virtual void AssignSubSelement(ref<IAiGraphElement>) = 0;
    virtual void RemoveSubElement(ref<IAiGraphElement>, bool destroy) = 0;
    void RemoveAllSubElements(bool destroy);
    virtual elements GetAllGraphElements();    ///< Itself and all below.
    virtual elements GetChildGraphElements();  ///< Itself and those right below it.
    virtual ref<IAiGraphElement> GetParentGraphElement() const = 0;
    virtual std::vector<const classInfo*> GetAssignableSubElementTypes() const = 0;  ///< What may hang below it.
};

const std::string& simpleTypeName(const objectBase&);  ///< "SumAiUtility"

}
