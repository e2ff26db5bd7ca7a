#pragma once
#include "ai/support/common/movers.h"
#include "platform/scene/component.h"

// To set up scenes in which characters are tried.
namespace PlixVorhalAI {

class CharacterSpawner;

namespace Examples {

using PlixModules::PlixCommonGameLibrary::Gameplay::SetPositionToAverage;

/// Keeps a point amid all characters that spawners have made, for a camera to follow.
class AddSpawnedCharsToCalcAvgPos : public component {
public:
    std::vector<ref<CharacterSpawner>> spawners;
    ref<SetPositionToAverage> positionToAverage;

private:
    void created() override;
    void add(ref<sceneObject> spawned, vector3, rotation);
};

class LookAt : public component {
public:
    ref<transform> transformToLookAt;

private:
    void frame() override {
        if (transformToLookAt) object().transform.lookAt(transformToLookAt->position());
    }
};

/// Something lies where the mouse points.
class SetTransformAtMouseRaycast : public component {
public:
    ref<transform> transformToSetPos;
    ::layerMask layerMask{1};
    vector3 positionOffset;

private:
    void frame() override;
};

}
}
