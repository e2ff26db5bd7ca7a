#include "ai/graph/reflected/propertyTasks.h"

namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Tasks {

static ref<objectBase> contextEntity(const ref<IContext>& context) { return as<objectBase>(context); }
void CallMethod::ForceUpdate() { method = Helpers::BuildCallMethodAction(contextEntity(context), methodName); }
void CallMethod::Execute(float) { if (method) method(contextEntity(context)); }
void SetProperty::ForceUpdate() { propertySetter = Helpers::BuildPropertySetter(contextEntity(context), property); }
void SetProperty::Execute(float) { if (propertySetter) propertySetter(contextEntity(context), Value()); }

}
