/*
 * Shows the numbers of hits over their targets on one player's screen. Each target gets a panel on
 * the canvas that follows it, and the numbers are children of that panel with a movement of their
 * own. setDamageInfo takes a free number and gives it a goal, frame moves it there and hides it at
 * the end, step switches panels and drops finished targets, and beforeDrawing puts the panels in
 * place. containsNumberToShow links these: acquireNumber sets it, frame renews it, and step reads
 * it to decide on the panel and on removal.
 */
#include "ui/targets/playerDamageOnScreenInfoSystem.h"
#include "blocks/screenPoint.h"
#include "blocks/targetLists.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiText.h"
#include "ui/targets/damageOnScreenInfoSystem.h"
#include "ui/targets/pointOverTarget.h"

static constexpr vector2 upward{0, 1};
static constexpr float fullSizeDistance = 10;  // metres; farther away numbers are smaller, as their target is

void playerDamageOnScreenInfoSystem::start() {
    if (markImage) markImage->setActive(placeMarkAboveDamagedTargets);
    if (!mainCamera && mainPlayerCamera) mainCamera = mainPlayerCamera->mainCamera;
    if (damageNumberParent) mainCanvas = damageNumberParent->object().getAbove<canvas>();
    if (!damageOnScreenInfoManager) damageOnScreenInfoManager = MVX_Utils::findOrCreateManager<damageOnScreenInfoSystem>(mainManagerName);
    // The manager calls addNewTarget for the targets it knows before this returns, so whatever
    // that method uses has to be ready by now.
    if (damageOnScreenInfoManager) damageOnScreenInfoManager->addNewPlayer(this);
    else showDamageActive = false;
}

// Targets come and go

void playerDamageOnScreenInfoSystem::addNewTarget(const targetInfo& newTarget) {
    // A copy of its own, because the panel, the numbers and the dead state differ from player to
    // player. Only the descriptive fields are taken over; the identifier must stay the same, since
    // hits and removals are matched by it.
    const auto info = std::make_shared<targetInfo>();
    info->Name = newTarget.Name;
    info->target = newTarget.target;
    info->iconOffset = newTarget.iconOffset;
    info->useIconOffset = newTarget.useIconOffset;
    info->ID = newTarget.ID;
    info->removeDamageInScreenOnDeath = newTarget.removeDamageInScreenOnDeath;
    // Without a template or parent the target is still listed but has no panel, and acquireNumber
    // then refuses to give it numbers.
    if (const auto targetPanel = damageNumberTargetParent && damageNumberParent
                    ? world().copy(damageNumberTargetParent, &damageNumberParent->object())
                    : nullptr) {
        targetPanel->transform.setLocalPose({}, {});
        targetPanel->transform.setLocalScale(vector3::one);
        info->targetRectTransformSceneObject = targetPanel;
        info->targetRectTransform = targetPanel->get<uiRect>();
        targetPanel->setActive(false);
    }
    targetInfoList.push_back(info);
    targetInfoListCount = static_cast<int>(targetInfoList.size());
}

void playerDamageOnScreenInfoSystem::removeElementFromList(int objectID) {
    const auto info = removeWithID(targetInfoList, objectID);
    targetInfoListCount = static_cast<int>(targetInfoList.size());
    // The numbers were copied in below the panel and go with it.
    if (info && info->targetRectTransformSceneObject) world().destroyNow(info->targetRectTransformSceneObject);
}

void playerDamageOnScreenInfoSystem::removeElementFromListByPlayer(int objectID) {
    // The manager passes the removal to the other players and leaves this one out. The own copy is
    // removed afterwards in any case, also when there is no manager or it no longer knows the
    // target.
    if (damageOnScreenInfoManager) damageOnScreenInfoManager->removeElementFromTargetListCalledByPlayer(objectID, player);
    removeElementFromList(objectID);
}

// A number begins

void playerDamageOnScreenInfoSystem::setDamageInfo(int objectID, float amount, bool isDamage, vector3 direction, float healthAmount,
        float criticalDamageProbability) {
    const auto info = withID(targetInfoList, objectID);
    if (!info) return;
    // The dead state is noted before the other checks, so a death counts even while numbers are
    // off. The killing hit still shows, as wasDead is false then; further hits at 0 health are
    // dropped. A later call with health above 0 clears the state, and numbers appear again.
    const bool wasDead = std::exchange(info->isDead, healthAmount <= 0);
    if ((wasDead && info->isDead) || !showDamageActive || !object().isActiveInScene()) return;
    const auto number = acquireNumber(*info);
    if (!number) return;
    if (mainCamera) direction = mainCamera->object().transform.directionToLocal(direction);  // as it is seen
    number->damageNumberText->setColor(colorOf(isDamage));
    number->damageNumberText->setText(textOf(amount, isDamage));
    // Only a probability of exactly 1 adds the text. It gets the opposite direction, so that with
    // useProjectileDirection it parts from the amount instead of covering it.
    if (criticalDamageProbability == 1) createCriticalDamageText(*info, -direction);
    moveNumber(*info, *number, isDamage, {direction.x, direction.y});
}

void playerDamageOnScreenInfoSystem::createCriticalDamageText(targetInfo& info, vector3 movementDirection) {
    const auto number = acquireNumber(info);
    if (!number) return;
    number->damageNumberText->setColor(damageColor);
    number->damageNumberText->setText(criticalDamageText);
    number->damageNumberText->setBold(true);
    // Passed as damage, since moveNumber follows the given direction for damage only.
    moveNumber(info, *number, true, {movementDirection.x, movementDirection.y});
}

/// One that has ended, or else a new one.
shared<damageNumberInfo> playerDamageOnScreenInfoSystem::acquireNumber(targetInfo& info) {
    if (!info.targetRectTransformSceneObject || !damageNumberText) return nullptr;
    shared<damageNumberInfo> number;
    // A number that has ended keeps its object, merely switched off, and is taken again here. The
    // list thus grows only to the most numbers that one target showed at the same time.
    for (const auto& existing : info.damageNumberInfoList)
        if (!existing->shown && existing->damageNumberRectTransform) number = existing;
    if (!number) {
        const auto newObject = world().copy(damageNumberText, info.targetRectTransformSceneObject);
        const auto text = newObject ? newObject->getBelow<uiText>(true) : nullptr;
        if (!text) return nullptr;
        number = info.damageNumberInfoList.emplace_back(std::make_shared<damageNumberInfo>());
        number->damageNumberText = text;
        number->damageNumberRectTransform = newObject->get<uiRect>();
    }
    sceneObject& numberObject = number->damageNumberRectTransform->object();
    // A reused number still has the state of its last flight, so scale, order, position and style
    // are all set anew.
    numberObject.transform.setLocalScale(vector3::one);
    numberObject.transform.moveToLast();
    numberObject.setActive(true);
    number->damageNumberRectTransform->setAnchoredPosition({});
    // Takes the style from the template, or the bold of an earlier critical text would stay on an
    // ordinary amount.
    number->damageNumberText->setFontStyle(damageNumberText->getBelow<uiText>(true)->fontStyle);
    number->shown = info.containsNumberToShow = true;
    return number;
}

// A point in a square, not a unit vector. Its length, between 0 and about 1.41, scales the way as
// well: {0.5, 0} with a rise of 60 moves the number by 30.
vector2 playerDamageOnScreenInfoSystem::getRandomDirection() const {
    const float x = randomFloat(-1, 1), y = randomFloat(-1, 1);
    return {x, y};
}

void playerDamageOnScreenInfoSystem::moveNumber(const targetInfo& info, damageNumberInfo& number, bool isDamage, vector2 direction) {
    // Distance shortens the way: 20 metres at a multiplier of 2 take 40 off, so a movementAmount
    // of 100 leaves 60. The absolute value keeps the rise from turning negative when the reduction
    // is the larger one.
    const float reduction = checkDistanceToTarget && info.target
            ? distance(object().transform.position(), info.target->position()) * distanceMultiplierAmount
            : 0;
    number.riseHeight = std::fabs(movementAmount - reduction);
    number.falling = false;
    uiRect& numberRect = *number.damageNumberRectTransform;
    // Numbers that take the same way would lie on top of each other, so their starting points are
    // scattered. Random directions part them already.
    if (!useRandomDirection)
        numberRect.setAnchoredPosition(numberRect.anchoredPosition()
                + randomInUnitCircle() * std::fabs(maxRadiusToInstantiate - reduction));
    // The direction of the hit comes first, but for damage only; healing goes a random way or
    // straight up.
    const vector2 heading = useProjectileDirection && isDamage ? direction : useRandomDirection ? getRandomDirection() : upward;
    // Reckoned from the scattered start, so it has to follow the shift above.
    number.targetPosition = numberRect.anchoredPosition() + heading * number.riseHeight;
}

// It goes its way

void playerDamageOnScreenInfoSystem::frame() {
    for (const auto& info : targetInfoList) {
        if (!info->containsNumberToShow) continue;
        // Numbers whose object is gone must leave before the loop, as advanceNumber uses the
        // rectangle without a check.
        std::erase_if(info->damageNumberInfoList, [](const auto& number) { return !number->damageNumberRectTransform; });
        // Cleared and then set again by any number still on its way; when the last one ends it
        // stays false, and step can close the panel.
        info->containsNumberToShow = false;
        for (const auto& number : info->damageNumberInfoList) {
            if (!number->shown) continue;
            if (advanceNumber(*number)) info->containsNumberToShow = true;
            else hideNumber(*number);
        }
    }
}

// Answers whether the number is still on its way. It has two legs: with a rise of 60 and a
// downMovementAmount of 0.5 it goes up 60, then down 30, and ends. falling marks the second leg,
// so that there is no third. With random directions the first leg is the only one. A speed of 0 or
// less jumps to the goal, one leg a frame.
bool playerDamageOnScreenInfoSystem::advanceNumber(damageNumberInfo& number) {
    uiRect& numberRect = *number.damageNumberRectTransform;
    numberRect.setAnchoredPosition(movementSpeed > 0
                    ? moveToward(numberRect.anchoredPosition(), number.targetPosition, movementSpeed * frameTime())
                    : number.targetPosition);
    if (distance(numberRect.anchoredPosition(), number.targetPosition) > 0.1f) return true;
    if (useRandomDirection || number.falling) return false;
    number.falling = true;
    number.targetPosition = numberRect.anchoredPosition() - upward * (number.riseHeight * downMovementAmount);
    return true;
}

void playerDamageOnScreenInfoSystem::hideNumber(damageNumberInfo& number) {
    number.shown = false;
    if (number.damageNumberRectTransform) number.damageNumberRectTransform->object().setActive(false);
}

void playerDamageOnScreenInfoSystem::switchedOff() {
    for (const auto& info : targetInfoList) {
        for (const auto& number : info->damageNumberInfoList) hideNumber(*number);
        // Nothing is moving any more, so after switching on again step leaves the panel closed
        // until the next hit.
        info->containsNumberToShow = false;
        setPanelActive(*info, false);
    }
}

// Over its target

void playerDamageOnScreenInfoSystem::step() {
    if (!showDamageActive || showDamagePaused) return;
    // Removal takes entry i out and the next one moves into its place, so i only advances for
    // targets that stay.
    for (std::size_t i = 0; i < targetInfoList.size();) {
        // A shared pointer of its own keeps the record alive while the lists drop it.
        const auto info = targetInfoList[i];
        // A dead target waits until its last number has ended, so that the killing hit can be seen
        // to its end.
        const bool isDone = info->isDead && info->removeDamageInScreenOnDeath && !info->containsNumberToShow;
        if (isDone || !info->target || info->targetRectTransformSceneObject.isLost()) {
            removeElementFromListByPlayer(info->ID);
            continue;
        }
        ++i;
        // The projection comes last and is skipped for targets that have no number or are
        // inactive. A depth of 0 or less lies behind the camera, where the projected position
        // would mislead.
        setPanelActive(*info, info->containsNumberToShow && info->target->object().isActiveInScene() && projectedTarget(*info).depth > 0);
    }
}

screenPoint playerDamageOnScreenInfoSystem::projectedTarget(const targetInfo& info) const {
    return {pointOverTarget(*info.target, info.iconOffset), mainCamera, mainCanvas};
}

void playerDamageOnScreenInfoSystem::setPanelActive(targetInfo& info, bool state) {
    // The remembered state saves a call to the panel in steps that change nothing.
    if (info.iconActive == state) return;
    info.iconActive = state;
    if (info.targetRectTransformSceneObject) info.targetRectTransformSceneObject->setActive(state);
}

void playerDamageOnScreenInfoSystem::beforeDrawing() {
    // A pause holds the panels where they are and stops step as well; frame does not look at it,
    // so numbers under way still run out.
    if (showDamagePaused) return;
    for (const auto& info : targetInfoList) {
        if (!info->iconActive || !info->target || !info->targetRectTransform) continue;
        const screenPoint projected = projectedTarget(*info);
        if (projected.depth <= 0) {  // the view has turned since the step
            setPanelActive(*info, false);
            continue;
        }
        info->targetRectTransform->setAnchoredPosition(projected.canvasPosition);
        // Full size up to a depth of 10, half at 20, and never below 0.4, which is reached at 25.
        // The check above has ruled out a depth of 0, so the division holds.
        info->targetRectTransform->object().transform.setLocalScale(vector3::one * clamp(fullSizeDistance / projected.depth, 0.4f, 1));
    }
}
