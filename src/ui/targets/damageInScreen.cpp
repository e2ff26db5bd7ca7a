#include "ui/targets/damageInScreen.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/worldText.h"
#include "platform/scene/rules.h"
#include "ui/targets/damageOnScreenInfoSystem.h"

static const faults numbers[] = {
        {[](const damageInScreen& display) {
             const auto ownHealth = display.object().get<health>();
             return ownHealth && !ownHealth->damageInScreenManager;
         },
                "it shows nothing until the health beside it says \"damageInScreenManager\": \".\""},
        {[](const damageInScreen& display) {
             return !display.useUIDamageNumber
                     && !(display.damageNumberTemplate && display.damageNumberTemplate->getBelow<worldText>(true));
         },
                "numbers in the scene need a damageNumberTemplate with a worldText"},
};

static constexpr float arrivalDistance = 0.1f;

void damageInScreen::initializeDamageInScreenComponent() {
    if (!targetTransform) targetTransform = &object().transform;
    if (useUIDamageNumber) {
        if (damageOnScreenInfoManager) return;  // a hit came before the start
        damageOnScreenInfoManager = MVX_Utils::findOrCreateManager<damageOnScreenInfoSystem>(mainManagerName);
        if (damageOnScreenInfoManager)
            damageOnScreenId = damageOnScreenInfoManager->addNewTarget(targetTransform, removeDamageInScreenOnDeath, iconOffset);
        else showScreenInfoEnabled = false;
        return;
    }
    if (!numbersParent) numbersParent = &world().create("Numbers Parent", &object())->transform;
    if (!mainCamera && !world().first<gameManager>()) showScreenInfoEnabled = false;
}

/// Players forget the dead, or show nothing more of them: who lives again is new to them.
void damageInScreen::reregister() {
    if (!damageOnScreenInfoManager) return;
    damageOnScreenInfoManager->removeElementFromList(damageOnScreenId);
    damageOnScreenId = damageOnScreenInfoManager->addNewTarget(targetTransform, removeDamageInScreenOnDeath, iconOffset);
}

void damageInScreen::showScreenInfo(float amount, bool isDamage, vector3 direction, float healthAmount, float criticalDamageProbability) {
    if (!showScreenInfoEnabled || pauseDamageInScreen) return;
    if (useUIDamageNumber ? !damageOnScreenInfoManager : !numbersParent) initializeDamageInScreenComponent();
    if (!showScreenInfoEnabled) return;
    if (!useUIDamageNumber) return showInScene(amount, isDamage, direction);
    if (!damageOnScreenInfoManager) return;
    if (healthAmount > 0 && !damageOnScreenInfoManager->isTarget(damageOnScreenId)) reregister();
    damageOnScreenInfoManager->setDamageInfo(damageOnScreenId, amount, isDamage, direction, healthAmount, criticalDamageProbability);
}

// Numbers in the scene

void damageInScreen::showInScene(float amount, bool isDamage, vector3 direction) {
    const auto number = object().isActiveInScene() ? acquireNumber() : nullptr;
    if (!number) return;
    if (followCameraRotation) faceCamera(*numbersParent);
    transform& numberTransform = number->textSceneObject->transform;
    numberTransform.setPose(numbersParent->position(), {});
    if (!useRandomDirection) numberTransform.move(randomInUnitSphere() * maxRadiusToInstantiate);
    faceCamera(numberTransform);
    number->text->setText(textOf(amount, isDamage));
    number->text->setColor(colorOf(isDamage));
    number->text->setSize(textSize);
    moveNumber(*number, isDamage, direction);
}

/// One that has ended, or else a new one.
shared<damageInScreen::healthNumber> damageInScreen::acquireNumber() {
    if (!damageNumberTemplate) return nullptr;
    std::erase_if(numbersList, [](const auto& number) { return !number->textSceneObject || !number->text; });
    shared<healthNumber> number;
    for (const auto& existing : numbersList)
        if (!existing->shown) number = existing;
    if (!number) {
        const auto numberObject = world().copy(damageNumberTemplate, &numbersParent->object());
        const auto text = numberObject ? numberObject->getBelow<worldText>(true) : nullptr;
        if (!text) return nullptr;
        number = numbersList.emplace_back(std::make_shared<healthNumber>());
        number->textSceneObject = numberObject;
        number->text = text;
    }
    number->shown = true;
    number->textSceneObject->setActive(true);
    return number;
}

vector3 damageInScreen::getRandomDirection() const {
    const float x = randomFloat(-1, 1), y = randomFloat(-1, 1);
    return {x, y, 0};
}

void damageInScreen::moveNumber(healthNumber& number, bool isDamage, vector3 direction) {
    number.falling = false;
    number.targetPosition = number.textSceneObject->transform.localPosition()
            + (useRandomDirection ? getRandomDirection() : numbersParent->directionToLocal(object().transform.up()));
    if (useProjectileDirection && isDamage) number.targetPosition += numbersParent->directionToLocal(direction);
}

/// Up, then down; in a random direction it only goes there, or drifts on until it has faded.
bool damageInScreen::keepMoving(healthNumber& number) {
    transform& numberTransform = number.textSceneObject->transform;
    if (removeWhenFade && useRandomDirection) {
        numberTransform.moveInOwnAxes(number.targetPosition * (movementSpeed * frameTime()));
        return true;
    }
    const float step = movementSpeed > 0 ? movementSpeed * frameTime() : std::numeric_limits<float>::infinity();
    const vector3 position = numberTransform.localPosition();
    numberTransform.setLocalPosition(number.falling ? lerp(position, number.targetPosition, step)
                                                    : moveToward(position, number.targetPosition, step));
    if (distance(numberTransform.localPosition(), number.targetPosition) > arrivalDistance) return true;
    if (number.falling || useRandomDirection) return false;
    number.falling = true;
    number.targetPosition = numberTransform.localPosition() - numbersParent->directionToLocal(object().transform.up()) * 3;
    return true;
}

void damageInScreen::frame() {
    for (const auto& number : numbersList) {
        if (!number->shown || !number->textSceneObject || !number->text) continue;
        const bool isMoving = keepMoving(*number);
        const color currentColor = number->text->color;
        number->text->setColor(currentColor.withAlpha(std::max(currentColor.a - frameTime() * fadeSpeed, 0.f)));
        number->shown = removeWhenFade ? number->text->color().a > 0 : isMoving;
        if (!number->shown) number->textSceneObject->setActive(false);
    }
}

void damageInScreen::beforeDrawing() {
    if (!followCameraRotation || !numbersParent) return;
    bool isParentTurned = false;
    for (const auto& number : numbersList) {
        if (!number->shown || !number->textSceneObject) continue;
        if (!std::exchange(isParentTurned, true)) faceCamera(*numbersParent);
        faceCamera(number->textSceneObject->transform);
    }
}

/// Asked anew: each rig brings its own.
ref<camera> damageInScreen::cameraInUse() const {
    const auto game = mainCamera ? nullptr : world().first<gameManager>();
    return game ? game->getMainCamera() : mainCamera;
}

void damageInScreen::faceCamera(transform& label) const {
    const auto viewCamera = cameraInUse();
    if (!viewCamera) return;
    const transform& eye = viewCamera->object().transform;
    label.setRotation(rotation::looking(eye.position() - label.position(), eye.up()));
}

void damageInScreen::switchedOff() {
    for (const auto& number : numbersList) {
        number->shown = false;
        if (number->textSceneObject) number->textSceneObject->setActive(false);
    }
}
