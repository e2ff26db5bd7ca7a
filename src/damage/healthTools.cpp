#include "core/MVX_Utils.h"
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/collider.h"
#include "weapons/projectiles/decalManager.h"

// For whoever assembles a character.

void health::setHumanoidWeaKSpots() {
    const auto model = object().transform.child(0);
    auto bodyAnimator = object().get<animator>();
    if (!bodyAnimator && model) bodyAnimator = model->object().getBelow<animator>(true);
    if (!bodyAnimator) return;
    advancedSettings.weakSpots.clear();

    struct spotSettings {
        bodyBone bone;
        const char* name;
        float damageMultiplier;
    };

    for (const spotSettings& p :
            {spotSettings{bodyBone::head, "Head", 1}, {bodyBone::chest, "Upper Body", 2}, {bodyBone::spine, "Lower Body", 2},
                    {bodyBone::leftUpperLeg, "Upper Left Leg", 2}, {bodyBone::leftLowerLeg, "Lower Left Leg", 0.5f},
                    {bodyBone::rightUpperLeg, "Upper Right Leg", 2}, {bodyBone::rightLowerLeg, "Lower Right Leg", 0.5f},
                    {bodyBone::leftUpperArm, "Upper Left Arm", 2}, {bodyBone::leftLowerArm, "Lower Left Arm", 0.5f},
                    {bodyBone::rightUpperArm, "Upper Right Arm", 2}, {bodyBone::rightLowerArm, "Lower Right Arm", 0.5f}})
        addWeakSpot(bodyAnimator->bone(p.bone), p.name, p.damageMultiplier, p.bone == bodyBone::head);
    updateDamageReceivers();
}

void health::addWeakSpot(ref<transform> spotTransform, const std::string& spotName, float damageMultiplier, bool killedInOneShot) {
    const auto spot = std::make_shared<weakSpot>();
    spot->spotTransform = spotTransform;
    spot->name = spotName;
    spot->damageMultiplier = damageMultiplier;
    spot->killedWithOneShoot = killedInOneShot;
    advancedSettings.weakSpots.push_back(spot);
}

void health::updateDamageReceivers() { logInformation("Damage receivers of " + object().name + " have been updated", this); }

void health::addDamageReceiversToRagdoll() {
    if (!advancedSettings.haveRagdoll) return;
    addLimbReceivers();
    logInformation("Damage receivers added to ragdoll " + toText(static_cast<int>(customDamageReceiverList.size())), this);
}

void health::addLimbReceivers() {
    for (const auto& limbCollider : object().allBelow<collider>(true)) {
        if (limbCollider->isTrigger || limbCollider->object().get<characterDamageReceiver>()
                || limbCollider->object().getAbove<grabPhysicalObjectSystem>())
            continue;  // what he holds is no limb
        limbCollider->object().add<characterDamageReceiver>()->setCharacter(&object(), this);
    }
    customDamageReceiverList = object().allBelow<characterDamageReceiver>(true);
    dataLoaded();  // the new ones get their multipliers, too
}

void health::removeDamageReceiversFromRagdoll() {
    if (!advancedSettings.haveRagdoll) return;
    for (const auto& receiver : customDamageReceiverList) world().destroyNow(receiver);
    customDamageReceiverList.clear();
    logInformation("Damage receivers removed from ragdoll", this);
}

void health::setCustomTransformListDamageReceiver() {
    for (const auto& place : customTransformListDamageReceiver)
        if (place) place->object().add<characterDamageReceiver>()->setCharacter(&object(), this);
    customTransformListDamageReceiver.clear();
}

void health::updateCharacterDamageReceiverOnObject() {
    for (const auto& receiver : object().allBelow<characterDamageReceiver>(true)) receiver->setCharacter(&object(), this);
}

void health::addDamageReceiverToObject() {
    if (!mainDamageReceiver) mainDamageReceiver = object().getOrAdd<characterDamageReceiver>();
    mainDamageReceiver->setCharacter(&object(), this);
}

void health::getImpactListInfo() {
    impactDecalList = decalManager::impactNames(impactDecalManager = MVX_Utils::findOrCreateManager<decalManager>(mainDecalManagerName));
}
