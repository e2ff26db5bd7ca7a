#include "melee/grab/heldObject.h"
#include "blocks/on.h"
#include "ai/support/common/Trigger.h"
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
#include "melee/grab/grabbedObjectState.h"
#include "melee/grab/grabObjectProperties.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/reflection/tables.h"
#include "platform/scene/layers.h"
#include "weapons/thrown/launchedObjects.h"

static void setUseIcon(const ref<sceneObject>& thing, bool state) { if (const auto label = thing->getBelow<deviceStringAction>(true)) label->iconEnabled = state; }
static void pauseGettingUp(const ref<sceneObject>& character, bool state) { if (const auto limbs = on<ragdollActivator>(character)) limbs->setCheckGetUpPausedState(state); }

/// On a rail or an axle, which alone keep it from falling.
static bool hasItsPlace(const sceneObject& thing) {
    const auto wheel = thing.get<rotatoryGear>();
    return thing.get<railMechanism>() || (wheel && wheel->rotationEnabled);
}

/// Zones that go by tags look at them as somebody comes: for these it leaves as what it was, and comes as what it is now. One of
/// them may be a trap that makes him drop it: then `held` is another, and the thing wears already what it should.
static void wear(sceneObject& thing, const std::string& tag, int layer, const ref<sceneObject>& held) {
    using PlixModules::PlixCommonGameLibrary::Gameplay::Trigger;
    struct stay { ref<component> zone; ref<collider> part; };
    std::vector<stay> stays;
    if (!thing.hasTag(tag)) for (const auto& part : thing.all<collider>()) for (const auto& near : overlapBox(part->box().center, part->box().halfSize)) if (near->touches(part)) {
        for (const auto& zone : near->object().all<eventTriggerSystem>()) if (zone->useTagToTrigger) stays.push_back({zone, part});
        for (const auto& zone : near->object().all<Trigger>()) stays.push_back({zone, part});
    }
    const auto tell = [&](callback what) { for (const stay& s : stays) if (s.zone) callBack(*s.zone, what, &s.part); };
    const ref<sceneObject> before = held;
    tell(callback::triggerLeft);
    if (held != before) return;
    thing.setTag(tag);
    thing.setLayer(layer);
    tell(callback::triggerEntered);
}

void heldObject::take(ref<sceneObject> thing, terms how) {
    giveBack();
    const ref<sceneObject> what = thing_ = std::move(thing);    // those who hear of it may ask for it back
    how_ = std::move(how);
    holds_ = true;
    wasInRoom_ = false;
    if (!how_.whole) how_.whole = thing_;
    if (how_.marker) markerLayer_ = how_.marker->layer();       // it may be the thing itself, or one of its limbs
    if (!how_.isVehicle) {
        tag_ = thing_->tag();
        layer_ = thing_->layer();
        const int meanwhile = layerNamed(how_.layer);
        if (how_.isLimp) {
            limbLayers_ = applyDamage::getBodyColliderLayerList(how_.whole);
            applyDamage::setBodyColliderLayerList(how_.whole, meanwhile);
            pauseGettingUp(how_.whole, true);
        }
        wear(*thing_, how_.tag, meanwhile, thing_);
        if (thing_ != what) return;
        if (how_.marker) how_.marker->setLayer(meanwhile);
    }
    if (const auto flight = thing_->get<launchedObjects>()) flight->activateCollision();     // caught: its end would undo `passes`
    body_ = thing_->get<rigidBody>();
    if (body_) {
        wasFrozen_ = body_->freezeRotation;
        locks_ = body_->locks;
        if (!hasItsPlace(*thing_)) body_->setKinematic(false);
        body_->setUseGravity(false);
        body_->setVelocity({});
        if (how_.freezesRotation) body_->setFreezeRotation(true);
    }
    if (const auto own = thing_->get<artificialObjectGravity>()) own->active = false;
    if (how_.passes) for (const auto& part : thing_->allBelow<collider>(true)) part->ignore(how_.passes, !part->isTrigger);      // its zones still tell who is near
    if (how_.hidesUseIcon) setUseIcon(thing_, false);
    if (const auto pickup = thing_->get<pickUpObject>()) {
        pickup->activateObjectTrigger();
        thing_->transform.setParent({});                // the chest it lay in may go
    }
    if (how_.marksState) {
        const auto state = what->getOrAdd<grabbedObjectState>();
        state->setCurrentHolder(how_.holder);
        state->setGrabbedState(true);
    }
    remoteEventSystem::callAll(on<remoteEventSystem>(how_.whole), how_.remoteEventsOnGrab);
    if (const auto settings = on<grabObjectProperties>(how_.whole)) {
        settings->checkEventsOnGrabObject();
        settings->checkEventToSetPlayer(how_.holder);
    }
    if (const auto events = on<grabObjectEventSystem>(what)) events->callEventOnGrab();
    if (const auto place = on<objectToPlaceSystem>(what)) place->setObjectInGrabbedState(true);
}

void heldObject::giveBack() {
    if (!std::exchange(holds_, false)) return;
    const ref<sceneObject> what = std::exchange(thing_, nullptr);      // those who hear of it may have something taken
    const ref<rigidBody> its = std::exchange(body_, nullptr);
    const terms how = std::exchange(how_, {});
    if (!what) return;
    if (!how.isVehicle) restoreLook(*what, how);
    const auto own = what->get<artificialObjectGravity>();
    if (own) own->active = true;
    if (its) {
        if (!own && !how.isVehicle) its->setUseGravity(true);          // a pull of its own replaces the world's
        its->setFreezeRotation(wasFrozen_);
        its->setLocks(locks_);
    }
    if (how.hidesUseIcon) setUseIcon(what, true);
    if (how.passes) for (const auto& part : what->allBelow<collider>(true)) part->ignore(how.passes, false);
    if (const auto state = what->get<grabbedObjectState>(); state && how.marksState) {
        wasInRoom_ = state->insideZeroGravityRoom;
        state->setGrabbedState(false);
        if (!wasInRoom_) state->removeGrabbedObjectComponent();
        else {
            if (its) its->setUseGravity(false);
            state->checkGravityRoomState();
        }
    }
    remoteEventSystem::callAll(on<remoteEventSystem>(how.whole), how.remoteEventsOnDrop);
    if (const auto settings = on<grabObjectProperties>(how.whole)) settings->checkEventsOnDropObject();
    if (const auto events = on<grabObjectEventSystem>(what)) events->callEventOnDrop();
    if (const auto place = on<objectToPlaceSystem>(what)) place->setObjectInGrabbedState(false);
}
void heldObject::restoreLook(sceneObject& what, const terms& how) const {
    wear(what, tag_, layer_, thing_);
    if (how.isLimp && how.whole) {
        applyDamage::setBodyColliderLayerList(how.whole, limbLayers_);
        pauseGettingUp(how.whole, false);
    }
    if (how.marker) how.marker->setLayer(markerLayer_);
}
