#pragma once
#include "ai/support/common/signals.h"
#include "ai/support/tools/ComponentEvents.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

/// Tells what becomes of its object, and whom it meets.
class ComponentWithEvents : public PlixUtilities::ComponentEvents {
public:
    ColliderSignal onTriggerEnter, onTriggerStay, onTriggerExit;
    CollisionSignal onCollisionEnter, onCollisionStay, onCollisionExit;

private:
    void triggerEntered(ref<collider> other) override { onTriggerEnter(other); }

    void triggerStayed(ref<collider> other) override { onTriggerStay(other); }

    void triggerLeft(ref<collider> other) override { onTriggerExit(other); }

    void collisionEntered(const collision& hit) override { onCollisionEnter(hit); }

    void collisionStayed(const collision& hit) override { onCollisionStay(hit); }

    void collisionLeft(const collision& hit) override { onCollisionExit(hit); }
};

/// Switches many things at once.
class CollectionsActions : public component {
public:
    std::vector<ref<sceneObject>> sceneObjects;
    std::vector<ref<component>> behaviours;
    event<> onEnableBehaviours, onDisableBehaviours, onActivateSceneObjects, onDeactivateSceneObjects;

    void EnableBehaviours();
    void DisableBehaviours();
    void ActivateSceneObjects();
    void DeactivateSceneObjects();
};

}
