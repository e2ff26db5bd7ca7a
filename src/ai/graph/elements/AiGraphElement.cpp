/*
 * Looks after the tree of a graph's elements: lists it, names its objects, hands the context down
 * and takes elements in or out. The hierarchy of the scene and the lists of each element describe
 * the same tree: UpdateReferences offers unlisted objects below this one to AssignSubSelement, and
 * RemoveSubElement takes an element off the lists. One that comes later gets the context through
 * passContextTo.
 */
#include "ai/graph/AiGraph.h"

namespace PlixModules::PlixCognet {

IContext::~IContext() = default;
ITaskWithScorers::~ITaskWithScorers() = default;

const std::string& simpleTypeName(const objectBase& e) {
    // Never destroyed, so the returned references stay valid to the end of the program; a rehash
    // does not move the strings either.
    static auto& names = *new std::unordered_map<const classInfo*, std::string>;
    std::string& cachedName = names[&e.type()];
    // "A::B" becomes "B". Without a colon rfind gives npos, and npos + 1 is 0, so the whole name
    // stays.
    if (cachedName.empty()) cachedName = e.type().name.substr(e.type().name.rfind(':') + 1);
    return cachedName;
}

IAiGraphElement::elements IAiGraphElement::GetChildGraphElements() {
    elements all = ChildGraphElements();
    all.insert(all.begin(), this);
    return all;
}

IAiGraphElement::elements IAiGraphElement::GetAllGraphElements() {
    RemoveNulls();
    elements all{this};
    // GetChildGraphElements puts this element first, so without the comparison with this the
    // recursion would not end.
    for (const auto& child : GetChildGraphElements())
        if (child && child != this)
            for (const auto& e : child->GetAllGraphElements()) all.push_back(e);
    return all;
}

void IAiGraphElement::RemoveAllSubElements(bool destroy) {
    for (const auto& e : ChildGraphElements())
        if (e) RemoveSubElement(e, destroy);
}

void AiGraphElement::Name(const std::string& value) {
    graphElementName = value;
    UpdateSceneObjectName();
}

void AiGraphElement::UpdateSceneObjectName() {
    if (aiGraph) object().name = graphElementName + " (" + simpleTypeName(*this) + ")";
}

ref<IAiGraphElement> AiGraphElement::GetParentGraphElement() const {
    const auto parent = object().parent();
    return parent ? parent->get<IAiGraphElement>() : ref<IAiGraphElement>();
}

void AiGraphElement::Context(ref<IContext> value) {
    context = value;
    for (const auto& e : GetChildGraphElements())
        if (e && e != this) e->Context(value);
    // Comes last, so that the elements below already have the new context when this one looks for
    // what it needs.
    OnContextUpdated();
}

void AiGraphElement::passContextTo(const ref<IAiGraphElement>& element) const {
    if (element && !object().isTemplate())
        for (const auto& e : element->GetAllGraphElements()) e->Context(context);
}

void AiGraphElement::AssignSubSelement(ref<IAiGraphElement> element) { passContextTo(element); }

void AiGraphElement::UpdateReferences() {
    for (const transform* child : std::vector(object().transform.children())) {
        const auto element = child->object().get<IAiGraphElement>();
        if (!element) logError("Detected graph element child GO with no IAiGraphElement!", this);
        else if (!contains(GetChildGraphElements(), element)) AssignSubSelement(element);
    }
}

void AiGraphElement::RemoveSubElement(ref<IAiGraphElement> element, bool destroy) {
    if (!element || !contains(ChildGraphElements(), element)) return;
    // Off the lists first, so that OnSubGraphElementRemoved sees them without the element, and
    // while its object still exists.
    removeFromLists(element);
    OnSubGraphElementRemoved(element);
    if (destroy) world().destroy(element->sceneObject());
}

void AiGraphElement::Remove(bool destroy) {
    if (const auto parent = GetParentGraphElement()) parent->RemoveSubElement(this, destroy);
    else if (destroy) Destroy();
}

bool AiGraphElement::Destroy() {
    world().destroy(&object());
    return true;
}

}
