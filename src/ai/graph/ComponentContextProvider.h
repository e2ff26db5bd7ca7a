#pragma once
#include "ai/graph/contexts.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixCognet {

/// For components that are the context themselves: `class crane : public ComponentContextProvider<crane>, public IContext`.
template <class T>
class ComponentContextProvider : public component, public IContextProvider {
public:
    ref<IContext> GetContext() override { return dynamic_cast<IContext*>(dynamic_cast<T*>(this)); }  ///< Empty when it is no T.
};

}
