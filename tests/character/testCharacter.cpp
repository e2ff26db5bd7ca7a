#include "tests/character/testCharacter.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/frictionMaterial.h"
#include "platform/physics/rigidBody.h"

ref<sceneObject> characterScene::makeBox(vector3 middle, vector3 size, vector3 turned) {
    const scene::callbackDeferral complete;
    auto o = world().create("box");
    o->transform.setPose(middle, rotation::fromEuler(turned));
    o->transform.setLocalScale(size);
    o->add<boxCollider>();
    return o;
}

ref<playerController> characterScene::makeCharacter(vector3 place) {
    const scene::callbackDeferral complete;
    auto o = world().create("character"), model = world().create("model", o), rig = world().create("rig");
    o->transform.setPosition(place);
    o->setLayer(2);
    auto body = o->add<rigidBody>();
    body->useGravity.change(false);
    body->freezeRotation.change(true);
    auto capsule = o->add<capsuleCollider>();
    capsule->height.change(1.8f);
    capsule->radius.change(0.3f);
    capsule->center.change({0, 0.9f, 0});
    character = o->add<playerController>();
    character->capsule = capsule;
    character->mainCollider = capsule;
    character->mainRigidbody = body;
    character->playerCameraSceneObject = rig;
    character->mainCameraTransform = &rig->transform;
    character->usingAnimator = false;
    character->usedByAI = true;
    character->firstPersonActive = true;
    auto gravity = o->add<gravitySystem>();
    gravity->playerControllerManager = character;
    gravity->mainRigidbody = body;
    gravity->playerCameraSceneObject = rig;
    gravity->gravityCenter = &model->transform;
    character->gravityManager = gravity;
    return character;
}

void characterScene::go(vector3 way) {
    const auto info = std::make_shared<AINavMeshMoveInfo>();
    info->moveInput = way;
    character->Move(info);
}
