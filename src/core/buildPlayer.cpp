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

// Runs parallel to boneFields: index i here is the role of field i there, for example 7 is the
// right hand in both. A bone added or moved in one list must be changed in the other as well.
static constexpr bodyBone boneFieldRoles[] = {bodyBone::head, bodyBone::neck, bodyBone::chest, bodyBone::spine, bodyBone::hips,
        bodyBone::rightLowerArm, bodyBone::leftLowerArm, bodyBone::rightHand, bodyBone::leftHand, bodyBone::rightLowerLeg,
        bodyBone::leftLowerLeg, bodyBone::rightFoot, bodyBone::leftFoot, bodyBone::rightToes, bodyBone::leftToes};

// The order matters. placeNewModel records the old bones, attachParts moves things from them to
// the new ones, and only then may the old model go. updateReferences comes after that, when the
// character's animator has found its new bones.
void buildPlayer::buildCharacter() {
    // Once created has run, this does nothing. If findBones fails, no object in the scene has been
    // moved or destroyed yet.
    if (isPastLoading || !findBones()) return;
    if (!player) player = &object();
    components = player->get<playerComponentsManager>();
    characterAnimator = components->getPlayerController()->getCharacterAnimator();
    placeNewModel();
    attachParts();
    addTrails();
    destroyOldModel();
    updateReferences();
    if (!ignoreSettings) adjustSettings();
    // The new model becomes the current one and its field is emptied, so another call stops in
    // findBones instead of building the same model twice.
    currentCharacterModel = std::exchange(newCharacterModel, {});
    for (ref<transform>* bone : boneFields()) *bone = {};
    logInformation("The character " + player->name + " has been built", this);
}

/// In the order of their roles above.
std::vector<ref<transform>*> buildPlayer::boneFields() {
    return {&head, &neck, &chest, &spine, &hips, &rightLowerArm, &leftLowerArm, &rightHand, &leftHand, &rightLowerLeg, &leftLowerLeg,
            &rightFoot, &leftFoot, &rightToes, &leftToes};
}

// The index of each entry is the number of its role, and a role without a bone keeps its place.
// boneOfNewModel and the pairing of oldBones with newBones rely on this.
std::vector<ref<transform>> buildPlayer::bonesOf(const animator& modelAnimator) {
    std::vector<ref<transform>> bones;
    for (int i = 0; i < bodyBoneCount; ++i) bones.push_back(modelAnimator.bone(static_cast<bodyBone>(i)));
    return bones;
}

bool buildPlayer::findBones() {
    const auto modelAnimator = newCharacterModel ? newCharacterModel->getBelow<animator>(true) : nullptr;
    if (!modelAnimator) {
        logWarning("WARNING: there is no new model, or it has no animator that finds its bones", this);
        return false;
    }
    newBones = bonesOf(*modelAnimator);
    const auto fields = boneFields();
    // Bones assigned by hand overwrite what the animator found for these roles; the remaining
    // roles still come from the animator.
    if (assignBonesManually)
        for (std::size_t i = 0; i < fields.size(); ++i) boneOfNewModel(boneFieldRoles[i]) = *fields[i];
    else {
        for (std::size_t i = 0; i < fields.size(); ++i) *fields[i] = boneOfNewModel(boneFieldRoles[i]);
        // This substitute and the one for the spine go into the fields only; newBones keeps what
        // the animator gave.
        if (!neck && head) neck = head->parent();
        // The spine field means the bone right below the chest. If a rig has a further bone
        // between spine and chest, that one is taken, not the animator's spine.
        if (chest) spine = chest->parent();
    }
    // Every field is required, toes included, because the later steps use them without checking.
    if (std::all_of(fields.begin(), fields.end(), [](const auto* bone) { return bool(*bone); })) return true;
    logWarning(
            "WARNING: not all bones necessary for the new player has been found, assign them manually to make sure all of them are configured correctly",
            this);
    return false;
}

/// Where the old one stands, which stays until everything has left it.
void buildPlayer::placeNewModel() {
    // Read while the character's animator still refers to the old model; after destroyOldModel
    // these bones could no longer be found.
    oldBones = bonesOf(*characterAnimator);
    const transform& old = currentCharacterModel->transform;
    newCharacterModel->transform.setParent(components->getIKSystem()->getIKBodyCOM());
    // The local pose is copied after the parent is set. It leads to the same place as long as the
    // old model hangs on that parent, too.
    newCharacterModel->transform.setLocalPose(old.localPosition(), old.localRotation());
}

void buildPlayer::destroyOldModel() {
    // Whatever still hangs on the old model is destroyed with it, so attachParts must have run.
    world().destroyNow(currentCharacterModel);
    world().destroyNow(newCharacterModel->getBelow<animator>(true));  // the character's own moves it
    // The animator's old bones are gone, so it has to search again, now below the new model.
    characterAnimator->findBones();
}

// An absent part is skipped, which makes the mount points optional. Only the position is reset;
// the rotation stays as setParent leaves it.
static void attachAtOrigin(ref<transform> part, ref<transform> bone) {
    if (!part) return;
    part->setParent(bone);
    part->setLocalPosition({});
}

/// At the same offset from the toes.
void buildPlayer::attachFootStep(ref<sceneObject> footStep, bodyBone toes, const char* newName) {
    // Measured in the space of the old toes before the parent changes. A step at (0, 0, 0.1) from
    // the old toes ends at (0, 0, 0.1) from the new ones, with its rotation reset.
    const vector3 localPosition = oldBones[static_cast<std::size_t>(toes)]->pointToLocal(footStep->transform.position());
    footStep->transform.setParent(boneOfNewModel(toes));
    footStep->transform.setLocalPose(localPosition, {});
    footStep->name = newName;
}

/// Onto the new bones of the same roles.
void buildPlayer::moveWeakSpots(health& characterHealth) const {
    for (const auto& spot : characterHealth.advancedSettings.weakSpots) {
        const auto old = std::find(oldBones.begin(), oldBones.end(), spot->spotTransform);
        // The place in oldBones is the role, so a spot on old bone 4 moves to new bone 4. A spot
        // elsewhere stays as it is. The check for an empty spot is needed because oldBones may
        // hold empty entries, which it would match.
        if (spot->spotTransform && old != oldBones.end()) spot->spotTransform = newBones[static_cast<std::size_t>(old - oldBones.begin())];
    }
}

void buildPlayer::attachParts() {
    if (const auto characterHealth = components->getHealth()) moveWeakSpots(*characterHealth);
    for (const auto& element : characterBodyElementsList) {
        // The main bone is tried first, then the alternative, then the hips, which findBones has
        // made sure of.
        ref<transform> bone = boneOfNewModel(element->mainBoneToPlaceElement);
        if (!bone) bone = boneOfNewModel(element->alternativeBoneToPlaceElement);
        element->elementSceneObject->transform.setParent(bone ? bone : hips);
    }
    const auto feet = components->getFootStepManager();
    attachFootStep(feet->leftFoot, bodyBone::leftToes, "Left Foot Step");
    attachFootStep(feet->rightFoot, bodyBone::rightToes, "Right Foot Step");
    const IKSystem& ik = *components->getIKSystem();
    attachAtOrigin(ik.getRightHandMountPoint(), rightHand);
    attachAtOrigin(ik.getLeftHandMountPoint(), leftHand);
    // The parent of the hand is used, not the lower arm field; the two differ in a rig with a bone
    // between them.
    attachAtOrigin(ik.getRightLowerArmMountPoint(), rightHand->parent());
    attachAtOrigin(ik.getLeftLowerArmMountPoint(), leftHand->parent());
    if (shootZone) attachAtOrigin(&shootZone->transform, rightHand);
    // A jetpack assigned to the builder takes precedence over the one its system knows.
    if (const auto jetpackManager = components->getJetpackSystem(); jetpackManager && !jetpack) jetpack = jetpackManager->jetpack;
    if (jetpack) jetpack->transform.setParent(neck);
    if (grabPhysicalObject) grabPhysicalObject->transform.setParent(hips);
    if (arrow) {
        const transform& character = player->transform;
        arrow->transform.setParent(neck);
        // Placed from the character, not from the neck: 1.6 units up and 0.3 back along the
        // character's own axes.
        arrow->transform.setPose(character.position() + character.up() * 1.6f - character.forward() * 0.3f, character.rotation());
    }
    // Comes last, so that parts with a place of their own have already left the old bones and are
    // not moved by the general rule.
    moveOtherAttachments();
}

/// Fists, holsters, places to carry things: whatever else hangs on a bone and is none.
void buildPlayer::moveOtherAttachments() const {
    for (std::size_t role = 0; role < oldBones.size(); ++role) {
        const ref<transform> old = oldBones[role], bone = newBones[role];
        if (!old || !bone) continue;
        // A tag the new bone already has is kept; only an untagged bone inherits the old one's.
        if (bone->object().tag() == "Untagged") bone->object().setTag(old->object().tag());
        // Loops over a copy of the child list, as setParent changes the original. Children that
        // are old bones with a role stay behind, and so does a part whose name is already found
        // under the new bone; both go with the old model.
        for (transform* part : std::vector(old->children()))
            if (!contains(oldBones, ref<transform>(part)) && !bone->find(part->object().name)) part->setParent(bone, false);
    }
}

void buildPlayer::addTrails() {
    if (!trailTemplate) return;
    int number = 0;
    for (const auto& bone :
            {leftFoot, rightFoot, leftLowerLeg, rightLowerLeg, leftHand, rightHand, leftLowerArm, rightLowerArm, spine, head}) {
        // Copies are numbered from 1 in the order of the list, so the left foot gets "Run Power
        // Trail 1" and the head "Run Power Trail 10". They start switched off.
        const auto trail = world().copy(trailTemplate, &bone->object());
        trail->name = "Run Power Trail " + toText(++number);
        trail->setActive(false);
    }
}

/// Components that refer to a bone or the mesh.
void buildPlayer::updateReferences() {
    // This one renderer stands for the whole character below: for the controller, for gravity and
    // for the camera's culling.
    const auto mesh = newCharacterModel->getBelow<renderer>(true);
    components->getPlayerController()->setCharacterMeshSceneObject(&mesh->object());
    components->getGravitySystem()->setMeshCharacter(mesh);
    if (const auto feet = player->get<IKFootSystem>())
        feet->setLegsInfo(hips, rightLowerLeg, leftLowerLeg, rightFoot, leftFoot, rightToes, leftToes);
    if (const auto look = components->getHeadTrack()) look->setHeadTransform(head);
    if (const auto icons = player->getBelow<sleepingStateIconSystem>(true)) icons->parentToAttach = head;
    if (const auto ragdoll = player->get<ragdollBuilder>()) ragdoll->createRagdoll();
    // Passes on the character's own animator, which destroyOldModel has made find the new bones.
    if (const auto ragdoll = components->getRagdollActivator()) ragdoll->setCharacterBody(newCharacterModel, characterAnimator);
    if (const auto upper = player->get<upperBodyRotationSystem>()) upper->spineTransform = spine, upper->chestTransform = chest;
    if (const auto weapons = player->get<playerWeaponsManager>())
        weapons->setRightHandTransform(rightHand), weapons->setLeftHandTransform(leftHand);
    // Searched below the new hips, where attachParts has put the grab object if one was assigned.
    if (const auto ragdollGrab = hips->object().getBelow<grabPhysicalObjectSystem>(true))
        ragdollGrab->setObjectToGrabParent(&hips->object());
    const auto cameraRig = components->getPlayerCamera();
    // Only camera matters follow, so a character without a player camera is finished here.
    if (!cameraRig) return;
    cameraRig->setHipsTransform(hips);
    if (const auto culling = cameraRig->object().get<playerCullingSystem>()) {
        // The lists must name the new mesh before storePlayerRenderer is called, since the old
        // objects have been destroyed.
        culling->playerSceneObjectList = {&mesh->object()};
        culling->playerSceneObjectWithChildList.clear();
        culling->storePlayerRenderer();
    }
}
