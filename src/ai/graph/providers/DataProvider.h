#pragma once
#include "ai/graph/AiGraph.h"

namespace PlixModules::PlixCognet::Content::AI::DataProviders {

/// Tells an element of a graph something that it wants to know. It stands right where it is needed:
/// "range": { "VariableFloatProvider": { "floatName": "Reach" } }
class DataProviderBase : public component {
public:
    ref<PlixCognet::AiGraph> aiGraph;  ///< Found by itself.

    const ref<PlixCognet::AiGraph>& AiGraph() const { return aiGraph; }

    ref<IContext> Context() const { return aiGraph ? aiGraph->Context() : ref<IContext>(); }

    virtual std::string Description() const { return {}; }

    virtual bool ValidateData() const { return true; }  ///< Whether there is anything to tell.

    virtual void OnContextUpdated() {}

    template <class C>
    ref<C> ContextAs() const {
        return as<C>(Context());
    }

protected:
    void created() override;
    AiVariables& variables() const;  ///< Throws without a graph.

private:
    void handleContextUpdate() { OnContextUpdated(); }
};

template <class T>
class DataProvider : public DataProviderBase {
public:
    virtual T ProvideData() = 0;

    const T& GetData() { return lastValue = ProvideData(); }

    const T& LastValue() const { return lastValue; }

private:
    T lastValue{};
};

class BoolProvider : public DataProvider<bool> {
public:
    operator bool() { return GetData(); }
};

class FloatProvider : public DataProvider<float> {
public:
    operator float() { return GetData(); }

    operator int() { return toInt(GetData()); }
};

class StringProvider : public DataProvider<std::string> {
public:
    operator std::string() { return GetData(); }

    std::string ToString() { return GetData(); }
};

class LayerMaskProvider : public DataProvider<layerMask> {
public:
    operator layerMask() { return GetData(); }
};

class CurveProvider : public DataProvider<AiVariables::sharedCurve> {
public:
    operator AiVariables::sharedCurve() { return GetData(); }
};

class Vector3Provider : public DataProvider<vector3> {
public:
    operator vector3() { return GetData(); }
};

class Vector3ListProvider : public DataProvider<Scanners::positionList> {
public:
    operator Scanners::positionList() { return GetData(); }
};

template <class P>
auto valueOrDefault(const ref<P>& provider, std::remove_cvref_t<decltype(provider->GetData())> defaultValue = {}) {
    return provider ? provider->GetData() : defaultValue;
}

}
