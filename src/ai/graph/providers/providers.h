#pragma once
#include "ai/graph/providers/DataProvider.h"

namespace PlixModules::PlixCognet::Content::AI::DataProviders {

// Always the same

class DefaultBoolProvider : public BoolProvider {
public:
    bool value = false;

    bool ProvideData() override { return value; }
};

class DefaultFloatProvider : public FloatProvider {
public:
    float value = 0;

    float ProvideData() override { return value; }
};

class DefaultStringProvider : public StringProvider {
public:
    std::string value;

    std::string ProvideData() override { return value; }
};

class DefaultLayerMaskProvider : public LayerMaskProvider {
public:
    layerMask value;

    layerMask ProvideData() override { return value; }
};

class DefaultCurveProvider : public CurveProvider {
public:
    curve animationCurve = curve::line(0, 0, 1, 1);

    AiVariables::sharedCurve ProvideData() override { return {AiVariables::sharedCurve(), &animationCurve}; }  ///< Its own, not a copy.
};

class DefaultVector3Provider : public Vector3Provider {
public:
    vector3 value;

    vector3 ProvideData() override { return value; }
};

// By a name of the graph's variables

class VariableBoolProvider : public BoolProvider {
public:
    std::string boolName;

    bool ProvideData() override { return variables().GetBool(boolName); }
};

class VariableFloatProvider : public FloatProvider {
public:
    std::string floatName;

    float ProvideData() override { return variables().GetFloat(floatName); }
};

class VariableStringProvider : public StringProvider {
public:
    std::string stringName;

    std::string ProvideData() override { return variables().GetString(stringName); }
};

class VariableLayerMaskProvider : public LayerMaskProvider {
public:
    std::string layerMaskName;

    layerMask ProvideData() override { return variables().GetLayerMask(layerMaskName); }
};

class VariableCurveProvider : public CurveProvider {
public:
    std::string curveName;

    AiVariables::sharedCurve ProvideData() override { return variables().GetAnimationCurve(curveName); }
};

class VariableVector3Provider : public Vector3Provider {
public:
    std::string variableName;

    vector3 ProvideData() override { return variables().GetVector3(variableName); }
};

class VariableVector3ListProvider : public Vector3ListProvider {
public:
    std::string vector3ListName;

    Scanners::positionList ProvideData() override { return variables().GetVector3List(vector3ListName); }
};

class VariableTransformPositionProvider : public Vector3Provider {
public:
    std::string transformName;

    vector3 ProvideData() override { return variables().GetEngineObjectAs<transform>(transformName)->position(); }
};

class VariableSceneObjectPositionProvider : public Vector3Provider {
public:
    std::string sceneObjectName;

    vector3 ProvideData() override { return variables().GetEngineObjectAs<sceneObject>(sceneObjectName)->transform.position(); }
};

// Of the graph's character

class MyPositionProvider : public Vector3Provider {
public:
    vector3 ProvideData() override { return ContextAs<Contexts::IMovementProvider>()->Movement()->Position(); }
};

class DestinationProvider : public Vector3Provider {
public:
    vector3 ProvideData() override { return ContextAs<Contexts::IMovementProvider>()->Movement()->Destination(); }
};

class MoveTargetPositionProvider : public Vector3Provider {
public:
    vector3 ProvideData() override { return ContextAs<Contexts::IMoveTargetProvider>()->FollowTarget()->position(); }

    bool ValidateData() const override;  ///< Whether he follows anybody.
};

}
