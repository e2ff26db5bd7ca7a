#pragma once
#include "platform/physics/collision.h"
#include "platform/reflection/event.h"

class component;
class soundSource;
class transform;

/// Events that pass one value, by the names that designers know.
namespace PlixModules::PlixCommonGameLibrary::Gameplay {

using StringSignal = event<std::string>;
using IntSignal = event<int>;
using FloatSignal = event<float>;
using Vector2Signal = event<vector2>;
using Vector3Signal = event<vector3>;
using SceneObjectSignal = event<ref<sceneObject>>;
using TransformSignal = event<ref<transform>>;
using BehaviourSignal = event<ref<component>>;
using ComponentSignal = event<ref<component>>;
using ColliderSignal = event<ref<collider>>;
using CollisionSignal = event<collision>;  ///< What data binds hears that it came, not what was hit.
using AudioSourceSignal = event<ref<soundSource>>;

}
