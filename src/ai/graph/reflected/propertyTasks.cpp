#include "ai/graph/reflected/propertyTasks.h"

namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Tasks {

static ref<objectBase> contextObject(const ref<IContext>& context) { return as<objectBase>(context); }

void CallMethod::ForceUpdate() { method = Helpers::BuildCallMethodAction(contextObject(context), methodName); }

void CallMethod::Execute(float) {
    if (method) method(contextObject(context));
}

void SetProperty::ForceUpdate() { propertySetter = Helpers::BuildPropertySetter(contextObject(context), property); }

void SetProperty::Execute(float) {
    if (propertySetter) propertySetter(contextObject(context), Value());
}

}
