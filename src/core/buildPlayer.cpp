// Another model, and whatever hangs on its bones.
#include "core/buildPlayer.h"
#include "camera/playerCamera.h"
#include "camera/playerCullingSystem.h"
#include "character/feet/footStepManager.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKFootSystem.h"
#include "character/ik/IKSystem.h"
#include "character/ik/headTrack.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/jetpackSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "damage/ragdoll/ragdollBuilder.h"
#include "damage/sleepingStateIconSystem.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "platform/animation/animator.h"
#include "platform/graphics/renderer.h"
#include "weapons/manager/playerWeaponsManager.h"

static constexpr bodyBone roles[] = {bodyBone::head, bodyBone::neck, bodyBone::chest, bodyBone::spine, bodyBone::hips, bodyBone::rightLowerArm, bodyBone::leftLowerArm,
                                     bodyBone::rightHand, bodyBone::leftHand, bodyBone::rightLowerLeg, bodyBone::leftLowerLeg, bodyBone::rightFoot, bodyBone::leftFoot,
                                     bodyBone::rightToes, bodyBone::leftToes};

void buildPlayer::buildCharacter() {
    if (gameIsRunning || !findBones()) return;
    if (!player) player = &object();
    parts = player->get<playerComponentsManager>();
    body = parts->getPlayerController()->getCharacterAnimator();
    placeModel();
    hangOnBones();
    addTrails();
    leaveOldModel();
    tellParts();
    if (!ignoreSettings) adjustSettings();
    currentCharacterModel = std::exchange(newCharacterModel, {});
    for (ref<transform>* bone : namedBones()) *bone = {};
    logInformation("The character " + player->name + " has been built", this);
}

/// In the order of their roles above.
std::vector<ref<transform>*> buildPlayer::namedBones() {
    return {&head, &neck, &chest, &spine, &hips, &rightLowerArm, &leftLowerArm, &rightHand, &leftHand, &rightLowerLeg, &leftLowerLeg, &rightFoot, &leftFoot, &rightToes, &leftToes};
}
std::vector<ref<transform>> buildPlayer::bonesOf(const animator& rig) {
    std::vector<ref<transform>> bones;
    for (int i = 0; i < bodyBoneCount; ++i) bones.push_back(rig.bone(static_cast<bodyBone>(i)));
    return bones;
}
bool buildPlayer::findBones() {
    const auto rig = newCharacterModel ? newCharacterModel->getBelow<animator>(true) : nullptr;
    if (!rig) {
        logWarning("WARNING: there is no new model, or it has no animator that finds its bones", this);
        return false;
    }
    newBones = bonesOf(*rig);
    const auto named = namedBones();
    if (assignBonesManually) for (std::size_t i = 0; i < named.size(); ++i) newBone(roles[i]) = *named[i];
    else {
        for (std::size_t i = 0; i < named.size(); ++i) *named[i] = newBone(roles[i]);
        if (!neck && head) neck = head->parent();
        if (chest) spine = chest->parent();
    }
    if (std::all_of(named.begin(), named.end(), [](const auto* bone) { return bool(*bone); })) return true;
    logWarning("WARNING: not all bones necessary for the new player has been found, assign them manually to make sure all of them are configured correctly", this);
    return false;
}

/// Where the old one stands, which stays until everything has left it.
void buildPlayer::placeModel() {
    oldBones = bonesOf(*body);
    const transform& old = currentCharacterModel->transform;
    newCharacterModel->transform.setParent(parts->getIKSystem()->getIKBodyCOM());
    newCharacterModel->transform.setLocalPose(old.localPosition(), old.localRotation());
}
void buildPlayer::leaveOldModel() {
    world().destroyNow(currentCharacterModel);
    world().destroyNow(newCharacterModel->getBelow<animator>(true));   // the character's own moves it
    body->findBones();
}

static void hang(ref<transform> part, ref<transform> bone) {
    if (!part) return;
    part->setParent(bone);
    part->setLocalPosition({});
}
/// As it lay to the old toes.
void buildPlayer::hangFootStep(ref<sceneObject> step, bodyBone toes, const char* itsName) {
    const vector3 place = oldBones[static_cast<std::size_t>(toes)]->pointToLocal(step->transform.position());
    step->transform.setParent(newBone(toes));
    step->transform.setLocalPose(place, {});
    step->name = itsName;
}
/// They stay what they are, on the bones of the same roles.
void buildPlayer::moveWeakSpots(health& life) const {
    for (const auto& spot : life.advancedSettings.weakSpots) {
        const auto old = std::find(oldBones.begin(), oldBones.end(), spot->spotTransform);
        if (spot->spotTransform && old != oldBones.end()) spot->spotTransform = newBones[static_cast<std::size_t>(old - oldBones.begin())];
    }
}
void buildPlayer::hangOnBones() {
    if (const auto life = parts->getHealth()) moveWeakSpots(*life);
    for (const auto& element : characterBodyElementsList) {
        ref<transform> bone = newBone(element->mainBoneToPlaceElement);
        if (!bone) bone = newBone(element->alternativeBoneToPlaceElement);
        element->elementSceneObject->transform.setParent(bone ? bone : hips);
    }
    const auto feet = parts->getFootStepManager();
    hangFootStep(feet->leftFoot, bodyBone::leftToes, "Left Foot Step");
    hangFootStep(feet->rightFoot, bodyBone::rightToes, "Right Foot Step");
    const IKSystem& ik = *parts->getIKSystem();
    hang(ik.getRightHandMountPoint(), rightHand);
    hang(ik.getLeftHandMountPoint(), leftHand);
    hang(ik.getRightLowerArmMountPoint(), rightHand->parent());
    hang(ik.getLeftLowerArmMountPoint(), leftHand->parent());
    if (shootZone) hang(&shootZone->transform, rightHand);
    if (const auto flying = parts->getJetpackSystem(); flying && !jetpack) jetpack = flying->jetpack;
    if (jetpack) jetpack->transform.setParent(neck);
    if (grabPhysicalObject) grabPhysicalObject->transform.setParent(hips);
    if (arrow) {
        const transform& character = player->transform;
        arrow->transform.setParent(neck);
        arrow->transform.setPose(character.position() + character.up() * 1.6f - character.forward() * 0.3f, character.rotation());
    }
    moveTheRest();
}
/// Fists, holsters, places to carry things: whatever else hangs on a bone and is none.
void buildPlayer::moveTheRest() const {
    for (std::size_t role = 0; role < oldBones.size(); ++role) {
        const ref<transform> old = oldBones[role], bone = newBones[role];
        if (!old || !bone) continue;
        if (bone->object().tag() == "Untagged") bone->object().setTag(old->object().tag());
        for (transform* part : std::vector(old->children()))
            if (!contains(oldBones, ref<transform>(part)) && !bone->find(part->object().name)) part->setParent(bone, false);
    }
}
void buildPlayer::addTrails() {
    if (!trailTemplate) return;
    int number = 0;
    for (const auto& bone : {leftFoot, rightFoot, leftLowerLeg, rightLowerLeg, leftHand, rightHand, leftLowerArm, rightLowerArm, spine, head}) {
        const auto trail = world().copy(trailTemplate, &bone->object());
        trail->name = "Run Power Trail " + toText(++number);
        trail->setActive(false);
    }
}

/// Whoever knows a bone or the mesh by itself.
void buildPlayer::tellParts() {
    const auto mesh = newCharacterModel->getBelow<renderer>(true);
    parts->getPlayerController()->setCharacterMeshSceneObject(&mesh->object());
    parts->getGravitySystem()->setMeshCharacter(mesh);
    if (const auto feet = player->get<IKFootSystem>()) feet->setLegsInfo(hips, rightLowerLeg, leftLowerLeg, rightFoot, leftFoot, rightToes, leftToes);
    if (const auto look = parts->getHeadTrack()) look->setHeadTransform(head);
    if (const auto icons = player->getBelow<sleepingStateIconSystem>(true)) icons->parentToAttach = head;
    if (const auto limp = player->get<ragdollBuilder>()) limp->createRagdoll();
    if (const auto limp = parts->getRagdollActivator()) limp->setCharacterBody(newCharacterModel, body);
    if (const auto upper = player->get<upperBodyRotationSystem>()) upper->spineTransform = spine, upper->chestTransform = chest;
    if (const auto arms = player->get<playerWeaponsManager>()) arms->setRightHandTransform(rightHand), arms->setLeftHandTransform(leftHand);
    if (const auto limp = hips->object().getBelow<grabPhysicalObjectSystem>(true)) limp->setObjectToGrabParent(&hips->object());
    const auto eye = parts->getPlayerCamera();
    if (!eye) return;
    eye->setHipsTransform(hips);
    if (const auto fade = eye->object().get<playerCullingSystem>()) {
        fade->playerSceneObjectList = {&mesh->object()};
        fade->playerSceneObjectWithChildList.clear();
        fade->storePlayerRenderer();
    }
}
