#pragma once
#include "ai/graph/elements/AiScorer.h"
#include "platform/math/curve.h"
#include <functional>

namespace PlixModules::PlixCognet {

/// Members of things by name, looked up once and then only called. What can be read is a public field or an operation
/// without an argument, what can be written a field or an operation with one, what can be called any operation without.
class Helpers {
public:
    using getter = std::function<argument(const ref<entity>&)>;
    using setter = std::function<void(const ref<entity>&, const argument&)>;
    using method = std::function<void(const ref<entity>&)>;
    // None, after an error, when there is no such member.
    static getter BuildPropertyGetter(const ref<entity>& object, const std::string& propertyName);
    static setter BuildPropertySetter(const ref<entity>& object, const std::string& propertyName);
    static method BuildCallMethodAction(const ref<entity>& object, const std::string& methodName);
    static getter getterOf(const classInfo&, const std::string& propertyName);             ///< The same, silently and for any thread.
};

/// Both ways of one member.
class FastProperty {
public:
    FastProperty(const ref<entity>& like, const std::string& name) : Property(name) {
        BuildGetter(like);
        BuildSetter(like);
    }
    const std::string Property;
    void BuildGetter(const ref<entity>& like) { getDelegate = Helpers::BuildPropertyGetter(like, Property); }
    void BuildSetter(const ref<entity>& like) { setDelegate = Helpers::BuildPropertySetter(like, Property); }
    void InitializeGet(const ref<entity>& like) { BuildGetter(like); }
    void InitializeSet(const ref<entity>& like) { BuildSetter(like); }
    argument Get(const ref<entity>& of) const { return getDelegate ? getDelegate(of) : argument(); }
    void Set(const ref<entity>& of, const argument& value) const { if (setDelegate) setDelegate(of, value); }

private:
    Helpers::getter getDelegate;
    Helpers::setter setDelegate;
};
class FastMethod {
public:
    FastMethod(const ref<entity>& like, const std::string& name) : Method(name), callDelegate(Helpers::BuildCallMethodAction(like, name)) {}
    const std::string Method;
    void Call(const ref<entity>& on) const { if (callDelegate) callDelegate(on); }

private:
    const Helpers::method callDelegate;
};

class StaticMethods {
public:
    static float EvaluateCurve(const curve& c, float input, float score) { return c.at(input) * score; }
    static float EvaluateCurveNormalized(const curve& c, float input) { return c.at(input); }
};

}
