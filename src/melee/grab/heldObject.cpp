#include "melee/grab/heldObject.h"
#include "ai/support/common/Trigger.h"
#include "blocks/getFrom.h"
#include "character/gravity/artificialObjectGravity.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/deviceStringAction.h"
#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/railMechanism.h"
#include "devices/world/rotatoryGear.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/grab/grabObjectProperties.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/reflection/tables.h"
#include "platform/scene/layers.h"
#include "weapons/thrown/launchedObjects.h"

static void setUseIconEnabled(const ref<sceneObject>& object, bool state) {
    if (const auto label = object->getBelow<deviceStringAction>(true)) label->iconEnabled = state;
}

static void setGettingUpPaused(const ref<sceneObject>& character, bool state) {
    if (const auto ragdoll = getFrom<ragdollActivator>(character)) ragdoll->setCheckGetUpPausedState(state);
}

/// On a rail or an axle, which alone keep it from falling.
static bool isOnMechanism(const sceneObject& object) {
    const auto gear = object.get<rotatoryGear>();
    return object.get<railMechanism>() || (gear && gear->rotationEnabled);
}

/// Zones check tags only on entry, so the thing leaves them with its old tag and enters again with the new one. If one of them
/// makes him drop it, `held` changes, and the thing has the right tag and layer already.
static void setTagAndLayer(sceneObject& object, const std::string& tag, int layer, const ref<sceneObject>& held) {
    using PlixModules::PlixCommonGameLibrary::Gameplay::Trigger;

    struct zoneOverlap {
        ref<component> zone;
        ref<collider> part;
    };

    std::vector<zoneOverlap> zoneOverlaps;
    if (!object.hasTag(tag))
        for (const auto& part : object.all<collider>())
            for (const auto& zoneCollider : overlapBox(part->box().center, part->box().halfSize))
                if (zoneCollider->touches(part)) {
                    for (const auto& zone : zoneCollider->object().all<eventTriggerSystem>())
                        if (zone->useTagToTrigger) zoneOverlaps.push_back({zone, part});
                    for (const auto& zone : zoneCollider->object().all<Trigger>()) zoneOverlaps.push_back({zone, part});
                }
    const auto callZones = [&](callbackKind message) {
        for (const zoneOverlap& overlap : zoneOverlaps)
            if (overlap.zone) callBack(*overlap.zone, message, &overlap.part);
    };
    const ref<sceneObject> previous = held;
    callZones(callbackKind::triggerLeft);
    if (held != previous) return;
    object.setTag(tag);
    object.setLayer(layer);
    callZones(callbackKind::triggerEntered);
}

void heldObject::hold(ref<sceneObject> object, holdSettings newSettings) {
    release();
    const ref<sceneObject> heldThing = object_ = std::move(object);  // those who hear of it may ask for it back
    settings_ = std::move(newSettings);
    isHeld_ = true;
    releasedInZeroGravity_ = false;
    if (!settings_.owner) settings_.owner = object_;
    if (settings_.grabHandle) previousHandleLayer_ = settings_.grabHandle->layer();  // it may be the thing itself, or one of its limbs
    if (!settings_.isVehicle) {
        previousTag_ = object_->tag();
        previousLayer_ = object_->layer();
        const int heldLayer = layerIndexNamed(settings_.layer);
        if (settings_.isRagdoll) {
            previousLimbLayers_ = applyDamage::getBodyColliderLayerList(settings_.owner);
            applyDamage::setBodyColliderLayerList(settings_.owner, heldLayer);
            setGettingUpPaused(settings_.owner, true);
        }
        setTagAndLayer(*object_, settings_.tag, heldLayer, object_);
        if (object_ != heldThing) return;
        if (settings_.grabHandle) settings_.grabHandle->setLayer(heldLayer);
    }
    // caught in flight: if that ended later, it would collide with the holder again
    if (const auto launched = object_->get<launchedObjects>()) launched->activateCollision();
    body_ = object_->get<rigidBody>();
    if (body_) {
        wasRotationFrozen_ = body_->freezeRotation;
        previousLocks_ = body_->locks;
        if (!isOnMechanism(*object_)) body_->setKinematic(false);
        body_->setUseGravity(false);
        body_->setVelocity({});
        if (settings_.freezesRotation) body_->setFreezeRotation(true);
    }
    if (const auto ownGravity = object_->get<artificialObjectGravity>()) ownGravity->active = false;
    if (settings_.ignoredCollider)
        for (const auto& part : object_->allBelow<collider>(true))
            part->ignore(settings_.ignoredCollider, !part->isTrigger);  // its triggers still notice him
    if (settings_.hidesUseIcon) setUseIconEnabled(object_, false);
    if (const auto pickup = object_->get<pickUpObject>()) {
        pickup->activateObjectTrigger();
        object_->transform.setParent({});  // the chest it lay in may go
    }
    if (settings_.addsGrabbedObjectState) {
        const auto state = heldThing->getOrAdd<grabbedObjectState>();
        state->setCurrentHolder(settings_.holder);
        state->setGrabbedState(true);
    }
    remoteEventSystem::callEvents(getFrom<remoteEventSystem>(settings_.owner), settings_.remoteEventsOnGrab);
    if (const auto properties = getFrom<grabObjectProperties>(settings_.owner)) {
        properties->checkEventsOnGrabObject();
        properties->checkEventToSetPlayer(settings_.holder);
    }
    if (const auto events = getFrom<grabObjectEventSystem>(heldThing)) events->callEventOnGrab();
    if (const auto placeable = getFrom<objectToPlaceSystem>(heldThing)) placeable->setObjectInGrabbedState(true);
}

void heldObject::release() {
    if (!std::exchange(isHeld_, false)) return;
    const ref<sceneObject> released = std::exchange(object_, nullptr);  // those who hear of it may have something taken
    const ref<rigidBody> releasedBody = std::exchange(body_, nullptr);
    const holdSettings oldSettings = std::exchange(settings_, {});
    if (!released) return;
    if (!oldSettings.isVehicle) restoreTagAndLayer(*released, oldSettings);
    const auto ownGravity = released->get<artificialObjectGravity>();
    if (ownGravity) ownGravity->active = true;
    if (releasedBody) {
        if (!ownGravity) releasedBody->setUseGravity(true);  // a pull of its own replaces the world's
        releasedBody->setFreezeRotation(wasRotationFrozen_);
        releasedBody->setLocks(previousLocks_);
    }
    if (oldSettings.hidesUseIcon) setUseIconEnabled(released, true);
    if (oldSettings.ignoredCollider)
        for (const auto& part : released->allBelow<collider>(true)) part->ignore(oldSettings.ignoredCollider, false);
    if (const auto state = released->get<grabbedObjectState>(); state && oldSettings.addsGrabbedObjectState) {
        releasedInZeroGravity_ = state->insideZeroGravityRoom;
        state->setGrabbedState(false);
        if (!releasedInZeroGravity_) state->removeGrabbedObjectComponent();
        else {
            if (releasedBody) releasedBody->setUseGravity(false);
            state->checkGravityRoomState();
        }
    }
    remoteEventSystem::callEvents(getFrom<remoteEventSystem>(oldSettings.owner), oldSettings.remoteEventsOnDrop);
    if (const auto properties = getFrom<grabObjectProperties>(oldSettings.owner)) properties->checkEventsOnDropObject();
    if (const auto events = getFrom<grabObjectEventSystem>(released)) events->callEventOnDrop();
    if (const auto placeable = getFrom<objectToPlaceSystem>(released)) placeable->setObjectInGrabbedState(false);
}

void heldObject::restoreTagAndLayer(sceneObject& released, const holdSettings& oldSettings) const {
    setTagAndLayer(released, previousTag_, previousLayer_, object_);
    if (oldSettings.isRagdoll && oldSettings.owner) {
        applyDamage::setBodyColliderLayerList(oldSettings.owner, previousLimbLayers_);
        setGettingUpPaused(oldSettings.owner, false);
    }
    if (oldSettings.grabHandle) oldSettings.grabHandle->setLayer(previousHandleLayer_);
}
