#include "ai/graph/AiGraph.h"

namespace PlixModules::PlixCognet {

IContext::~IContext() = default;
ITaskWithScorers::~ITaskWithScorers() = default;

const std::string& kindOf(const entity& e) {
    static auto& names = *new std::unordered_map<const classInfo*, std::string>;
    std::string& known = names[&e.type()];
    if (known.empty()) known = e.type().name.substr(e.type().name.rfind(':') + 1);
    return known;
}

IAiGraphElement::elements IAiGraphElement::GetChildGraphElements() {
    elements all = ChildGraphElements();
    all.insert(all.begin(), this);
    return all;
}
IAiGraphElement::elements IAiGraphElement::GetAllGraphElements() {
    RemoveNulls();
    elements all{this};
    for (const auto& below : GetChildGraphElements())
        if (below && below != this) for (const auto& e : below->GetAllGraphElements()) all.push_back(e);
    return all;
}
void IAiGraphElement::RemoveAllSubElements(bool destroy) { for (const auto& e : ChildGraphElements()) if (e) RemoveSubElement(e, destroy); }

void AiGraphElement::Name(const std::string& value) {
    graphElementName = value;
    UpdateSceneObjectName();
}
void AiGraphElement::UpdateSceneObjectName() { if (aiGraph) object().name = graphElementName + " (" + kindOf(*this) + ")"; }
ref<IAiGraphElement> AiGraphElement::GetParentGraphElement() const {
    const auto above = object().parent();
    return above ? above->get<IAiGraphElement>() : ref<IAiGraphElement>();
}

void AiGraphElement::Context(ref<IContext> value) {
    context = value;
    for (const auto& e : GetChildGraphElements()) if (e && e != this) e->Context(value);
    OnContextUpdated();
}
void AiGraphElement::handContextDown(const ref<IAiGraphElement>& element) const {
    if (element && !object().isTemplate()) for (const auto& e : element->GetAllGraphElements()) e->Context(context);
}
void AiGraphElement::AssignSubSelement(ref<IAiGraphElement> element) { handContextDown(element); }
void AiGraphElement::UpdateReferences() {
    for (const transform* child : std::vector(object().transform.children())) {
        const auto element = child->object().get<IAiGraphElement>();
        if (!element) logError("Detected graph element child GO with no IAiGraphElement!", this);
        else if (!contains(GetChildGraphElements(), element)) AssignSubSelement(element);
    }
}
void AiGraphElement::RemoveSubElement(ref<IAiGraphElement> element, bool destroy) {
    if (!element || !contains(ChildGraphElements(), element)) return;
    forgetSubElement(element);
    OnSubGraphElementRemoved(element);
    if (destroy) world().destroy(element->sceneObject());
}
void AiGraphElement::Remove(bool destroy) {
    if (const auto above = GetParentGraphElement()) above->RemoveSubElement(this, destroy);
    else if (destroy) Destroy();
}
bool AiGraphElement::Destroy() {
    world().destroy(&object());
    return true;
}

}
