#include "ui/targets/playerHealthBarManagementSystem.h"
#include "blocks/screenPoint.h"
#include "blocks/targetLists.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "ui/targets/AIHealtSliderInfo.h"
#include "ui/targets/healthBarManagementSystem.h"
#include "ui/targets/pointOverTarget.h"

void playerHealthBarManagementSystem::start() {
    if (!mainCamera && mainPlayerCamera) mainCamera = mainPlayerCamera->mainCamera;
    if (healtSlidersParent) mainCanvas = healtSlidersParent->object().getAbove<canvas>();
    if (!healthBarManager) healthBarManager = MVX_Utils::findOrCreateManager<healthBarManagementSystem>(mainManagerName);
    if (healthBarManager) healthBarManager->addNewPlayer(this);
    else showSlidersActive = false;
}

// Bars come, change and go

void playerHealthBarManagementSystem::addNewTargetSlider(ref<sceneObject> sliderOwner, ref<sceneObject> sliderTemplate,
        vector3 sliderOffset, float healthAmount, float shieldAmount, const std::string& ownerName, color textColor, color sliderColor,
        int objectID, bool healthBarSliderActiveOnStart, bool useHealthSlideInfoOnScreenValue) {
    const auto info = std::make_shared<healthSliderInfo>();
    info->Name = ownerName;
    if (sliderOwner) info->sliderOwner = &sliderOwner->transform;
    info->ID = objectID;
    info->useHealthSlideInfoOnScreen = useHealthSlideInfoOnScreenValue;
    info->useSliderOffset = sliderOffset != vector3::zero;
    info->sliderOffset = sliderOffset;
    info->sliderOwnerLocated = healthBarSliderActiveOnStart;
    if (const auto bar = sliderTemplate && healtSlidersParent ? world().copy(sliderTemplate, &healtSlidersParent->object()) : nullptr) {
        bar->name = "Health Bar " + ownerName;
        bar->transform.setLocalPose({}, {});
        bar->transform.setLocalScale(vector3::one);
        info->sliderSceneObject = bar;
        info->sliderRectTransform = bar->get<uiRect>();
        if ((info->sliderInfo = bar->get<AIHealtSliderInfo>())) {
            info->healthSlider = info->sliderInfo->healthSlider;
            info->shieldSlider = info->sliderInfo->shieldSlider;
        }
        bar->setActive(false);  // the next step decides
    }
    healthSliderInfoList.push_back(info);
    updateSliderMaxValue(objectID, healthAmount);
    updateSliderAmount(objectID, healthAmount);
    updateShieldSliderMaxValue(objectID, shieldAmount);
    updateShieldSliderAmount(objectID, shieldAmount);
    udpateSliderInfo(objectID, ownerName, textColor, sliderColor);
}

void playerHealthBarManagementSystem::removeTargetSlider(int objectID) {
    const auto info = removeWithID(healthSliderInfoList, objectID);
    if (!info) return;
    if (info->sliderSceneObject) world().destroyNow(info->sliderSceneObject);
    if (objectID == panelTargetID) showInPanel(nullptr);
}

void playerHealthBarManagementSystem::removeElementFromListByPlayer(int objectID) {
    if (healthBarManager) healthBarManager->removeElementFromObjectiveListCalledByPlayer(objectID, playerSceneObject);
    removeTargetSlider(objectID);
}

void playerHealthBarManagementSystem::udpateSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor) {
    const auto info = withID(healthSliderInfoList, objectID);
    if (!info || !info->sliderInfo) return;
    info->Name = newName;
    if (const auto& name = info->sliderInfo->nameText) {
        name->setText(newName);
        name->setColor(textColor);
    }
    if (const auto& background = info->sliderInfo->sliderBackground) background->setColor(backgroundColor);
    if (objectID == panelTargetID) updatePanel(*info);
}

// A slider keeps its value within its limits, while amount and maximum may come in any order.
static void fillSlider(const ref<uiSlider>& slider, float amount, float maxAmount) {
    if (!slider) return;
    slider->setMaxValue(maxAmount);
    slider->setValue(amount);
}

static void showShield(const ref<uiSlider>& slider, const healthSliderInfo& info) {
    if (!slider) return;
    slider->object().setActive(info.shieldSlider && info.maxShieldAmount > 0);
    fillSlider(slider, info.shieldAmount, info.maxShieldAmount);
}

void playerHealthBarManagementSystem::setAmount(int objectID, float healthSliderInfo::*amount, float value) {
    const auto info = withID(healthSliderInfoList, objectID);
    if (!info) return;
    (*info).*amount = value;
    showAmounts(*info);
}

void playerHealthBarManagementSystem::updateSliderAmount(int objectID, float value) {
    setAmount(objectID, &healthSliderInfo::healthAmount, value);
}

void playerHealthBarManagementSystem::updateSliderMaxValue(int objectID, float maxSliderValue) {
    setAmount(objectID, &healthSliderInfo::maxHealthAmount, maxSliderValue);
}

void playerHealthBarManagementSystem::updateShieldSliderAmount(int objectID, float value) {
    setAmount(objectID, &healthSliderInfo::shieldAmount, value);
}

void playerHealthBarManagementSystem::updateShieldSliderMaxValue(int objectID, float maxSliderValue) {
    setAmount(objectID, &healthSliderInfo::maxShieldAmount, maxSliderValue);
}

void playerHealthBarManagementSystem::showAmounts(const healthSliderInfo& info) {
    fillSlider(info.healthSlider, info.healthAmount, info.maxHealthAmount);
    showShield(info.shieldSlider, info);
    if (info.ID == panelTargetID) updatePanel(info);
}

void playerHealthBarManagementSystem::setSliderVisibleState(int objectID, bool state) {
    if (const auto info = withID(healthSliderInfoList, objectID)) info->sliderCanBeShown = state;
}

void playerHealthBarManagementSystem::setSliderOwnerDownedState(int objectID, bool state) {
    if (const auto info = withID(healthSliderInfoList, objectID)) info->sliderOwnerDowned = state;
}

void playerHealthBarManagementSystem::setSliderLocatedState(int objectID, bool state) {
    if (const auto info = withID(healthSliderInfoList, objectID)) info->sliderOwnerLocated = state;
}

void playerHealthBarManagementSystem::hideBars() {
    for (const auto& info : std::vector(healthSliderInfoList)) setCurrentHealthSliderState(*info, false);
    showInPanel(nullptr);
}

void playerHealthBarManagementSystem::setCurrentHealthSliderState(healthSliderInfo& info, bool state) {
    if (info.iconCurrentlyEnabled == state) return;
    info.iconCurrentlyEnabled = state;
    if (info.sliderSceneObject) info.sliderSceneObject->setActive(state && !info.useHealthSlideInfoOnScreen);
}

void playerHealthBarManagementSystem::enableOrDisableHealhtBars(bool state) {
    showSlidersActive = state;  // the next step shows them
    if (!state) hideBars();
}

void playerHealthBarManagementSystem::updateVisibility() {
    const bool isPaused = showSlidersPaused || isHiddenByMenus;
    if (healtSlidersParent) healtSlidersParent->object().setActive(!isPaused);
    if (isPaused) showInPanel(nullptr);
}

// Which of them show

void playerHealthBarManagementSystem::step() {
    if (!showSlidersActive || showSlidersPaused || isHiddenByMenus || healthSliderInfoList.empty()) return;
    if (!mainCamera || hideIfCameraLocked()) return;
    currentLayer = playerControllerManager && playerControllerManager->firstPersonActive ? layerForFirstPerson : layer;
    const transform& eye = mainCamera->object().transform;
    cameraPosition = eye.position();
    cameraForward = eye.forward();
    const vector2 viewSize = mainCamera->pixelSize();

    shared<healthSliderInfo> mostCentral;
    float leastCenterDistance = endless;
    for (std::size_t i = 0; i < healthSliderInfoList.size(); ++i) {
        const auto info = healthSliderInfoList[i];
        if (!info->sliderCanBeShown || info->sliderOwnerDowned || !info->sliderOwner || !info->sliderOwner->object().isActiveInScene()) {
            setCurrentHealthSliderState(*info, false);
            continue;
        }
        const screenPoint projected(barPoint(*info), mainCamera, mainCanvas);
        // one that shows is checked in every fourth step
        const bool skipsCheck = info->iconCurrentlyEnabled && (gameTime().stepCount + i) % 4;
        setCurrentHealthSliderState(*info, projected.isOnScreen && info->sliderOwnerLocated && (skipsCheck || isOwnerVisible(*info)));
        if (!info->sliderOwnerLocated) info->sliderOwnerLocated = isLocatedNow(*info, projected.isOnScreen);

        if (!useHealthSlideInfoOnScreen || !info->useHealthSlideInfoOnScreen || !info->iconCurrentlyEnabled) continue;
        const float centerDistance = length(vector3{
                (projected.viewportPosition.x - 0.5f) * viewSize.x, (projected.viewportPosition.y - 0.5f) * viewSize.y, projected.depth});
        if (centerDistance >= leastCenterDistance) continue;
        leastCenterDistance = centerDistance;
        mostCentral = info;
    }
    if ((mostCentral ? mostCentral->ID : -1) != panelTargetID) showInPanel(mostCentral);
}

/// They go once, as the view is locked, and come back by themselves when it is free.
bool playerHealthBarManagementSystem::hideIfCameraLocked() {
    cameraLocked = mainPlayerCamera && !mainPlayerCamera->isCameraTypeFree();
    const bool hidden = cameraLocked && disableHealthBarsOnLockedCamera;
    if (std::exchange(barsHiddenByLockedCamera, hidden) != hidden && hidden) hideBars();
    return hidden;
}

vector3 playerHealthBarManagementSystem::barPoint(const healthSliderInfo& info) const {
    return pointOverTarget(*info.sliderOwner, info.sliderOffset);
}

static bool ownsHit(const ref<transform>& owner, const rayHit& hit) { return hit.object && hit.object->transform.isSameOrBelow(owner); }

bool playerHealthBarManagementSystem::isOwnerVisible(const healthSliderInfo& info) const {
    if (checkBarType == checkBarTypes::always_visible) return true;
    const vector3 ownerPosition = info.sliderOwner->position(), head = pointOverTarget(*info.sliderOwner, upDirection);
    const float cameraDistance = distance(ownerPosition, cameraPosition);
    if (cameraDistance >= distanceToShowSlider) return false;
    rayHit wall;
    return checkBarType == checkBarTypes::distance
            || !findSolid(head, cameraPosition - head, wall, distance(head, cameraPosition), currentLayer)
            || ownsHit(info.sliderOwner, wall);
}

bool playerHealthBarManagementSystem::isLocatedNow(const healthSliderInfo& info, bool isOnScreen) const {
    if (cameraLocked || showSliderFirstTimeMode == showSliderModeFirstTime::inScreen) return isOnScreen;
    if (showSliderFirstTimeMode == showSliderModeFirstTime::distance)
        return distance(info.sliderOwner->position(), cameraPosition) < distanceToShowSlider;
    rayHit hit;
    return findSolid(cameraPosition, cameraForward, hit, distanceToShowSlider, currentLayer) && ownsHit(info.sliderOwner, hit);
}

// Where they stand

constexpr float fullSizeDistance = 6;

void playerHealthBarManagementSystem::beforeDrawing() {
    if (showSlidersPaused || isHiddenByMenus) return;
    for (const auto& info : healthSliderInfoList) {
        if (!info->iconCurrentlyEnabled || !info->sliderRectTransform) continue;
        const screenPoint projected = info->sliderOwner ? screenPoint(barPoint(*info), mainCamera, mainCanvas) : screenPoint();
        if (!projected.isOnScreen) {
            setCurrentHealthSliderState(*info, false);  // the view has turned since the step
            continue;
        }
        info->sliderRectTransform->setAnchoredPosition(projected.canvasPosition);
        // or those of a crowd hide each other
        info->sliderSceneObject->transform.setLocalScale(vector3::one * clamp(fullSizeDistance / projected.depth, 0.35f, 1.f));
    }
}

// The fixed panel

void playerHealthBarManagementSystem::showInPanel(const shared<healthSliderInfo>& info) {
    panelTargetID = info ? info->ID : -1;
    if (info) updatePanel(*info);
    if (healthSlideInfoOnScreenSceneObject) healthSlideInfoOnScreenSceneObject->setActive(bool(info));
}

void playerHealthBarManagementSystem::updatePanel(const healthSliderInfo& info) {
    if (!healthSlideInfoOnScreen) return;
    const AIHealtSliderInfo& panel = *healthSlideInfoOnScreen;
    fillSlider(panel.healthSlider, info.healthAmount, info.maxHealthAmount);
    if (panel.nameText) panel.nameText->setText(info.Name);
    if (panel.sliderBackground && info.sliderInfo && info.sliderInfo->sliderBackground)
        panel.sliderBackground->setColor(info.sliderInfo->sliderBackground->color);
    showShield(panel.shieldSlider, info);
}
