#pragma once
#include "ai/graph/elements/AiScorer.h"
#include "platform/math/curve.h"
#include <functional>

namespace PlixModules::PlixCognet {

/// Members of things by name, looked up once and then only called. What can be read is a public field or an operation
/// without an argument, what can be written a field or an operation with one, what can be called any operation without.
class Helpers {
public:
    using getter = std::function<anyValue(const ref<objectBase>&)>;
    using setter = std::function<void(const ref<objectBase>&, const anyValue&)>;
    using method = std::function<void(const ref<objectBase>&)>;
    // None, after an error, when there is no such member.
    static getter BuildPropertyGetter(const ref<objectBase>& object, const std::string& propertyName);
    static setter BuildPropertySetter(const ref<objectBase>& object, const std::string& propertyName);
    static method BuildCallMethodAction(const ref<objectBase>& object, const std::string& methodName);
    static getter findGetter(const classInfo&, const std::string& propertyName);  ///< The same, silently and for any thread.
};

/// Both ways of one member.
class FastProperty {
public:
    FastProperty(const ref<objectBase>& sample, const std::string& name) : Property(name) {
        BuildGetter(sample);
        BuildSetter(sample);
    }

    const std::string Property;

    void BuildGetter(const ref<objectBase>& sample) { getDelegate = Helpers::BuildPropertyGetter(sample, Property); }

    void BuildSetter(const ref<objectBase>& sample) { setDelegate = Helpers::BuildPropertySetter(sample, Property); }

    void InitializeGet(const ref<objectBase>& sample) { BuildGetter(sample); }

    void InitializeSet(const ref<objectBase>& sample) { BuildSetter(sample); }

    anyValue Get(const ref<objectBase>& instance) const { return getDelegate ? getDelegate(instance) : anyValue(); }

    void Set(const ref<objectBase>& instance, const anyValue& value) const {
        if (setDelegate) setDelegate(instance, value);
    }

private:
    Helpers::getter getDelegate;
    Helpers::setter setDelegate;
};

class FastMethod {
public:
    FastMethod(const ref<objectBase>& sample, const std::string& name)
        : Method(name),
          callDelegate(Helpers::BuildCallMethodAction(sample, name)) {}

    const std::string Method;

    void Call(const ref<objectBase>& instance) const {
        if (callDelegate) callDelegate(instance);
    }

private:
    const Helpers::method callDelegate;
};

class StaticMethods {
public:
    static float EvaluateCurve(const curve& c, float input, float score) { return c.at(input) * score; }

    static float EvaluateCurveNormalized(const curve& c, float input) { return c.at(input); }
};

}
