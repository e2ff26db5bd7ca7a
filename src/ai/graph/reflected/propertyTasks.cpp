#include "ai/graph/reflected/propertyTasks.h"

namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Tasks {

static ref<entity> itself(const ref<IContext>& context) { return as<entity>(context); }
void CallMethod::ForceUpdate() { method = Helpers::BuildCallMethodAction(itself(context), methodName); }
void CallMethod::Execute(float) { if (method) method(itself(context)); }
void SetProperty::ForceUpdate() { propertySetter = Helpers::BuildPropertySetter(itself(context), property); }
void SetProperty::Execute(float) { if (propertySetter) propertySetter(itself(context), Value()); }

}
