#include "core/behaviours/moveObject.h"
#include "platform/physics/rigidBody.h"

void moveObject::start() {
    mainTransform = &object().transform;
    originalPosition = useLocalPosition ? mainTransform->localPosition() : mainTransform->position();
}

void moveObject::step() {
    if (object().get<rigidBody>()) updatePosition(gameTime().physicsTime);
}

void moveObject::frame() {
    if (!object().get<rigidBody>()) updatePosition(gameTime().physicsTime + gameTime().interpolationAlpha * gameTime().fixedStep);
}

void moveObject::updatePosition(double time) {
    if (!movementEnabled) return;
    const float displacement = static_cast<float>(std::cos(time * speed)) * 0.5f * moveAmount;
    const auto offsetAlong = [&](vector3 right, vector3 up, vector3 forward) {
        return displacement * (direction.x * right + direction.y * up + direction.z * forward);
    };
    if (useLocalPosition) mainTransform->setLocalPosition(originalPosition + offsetAlong(vectorRight, vectorUp, vectorForward));
    else mainTransform->setPosition(originalPosition + offsetAlong(mainTransform->right(), mainTransform->up(), mainTransform->forward()));
}
