#include "devices/lasers/setLaserRefractions.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "blocks/screenParts.h"
#include "core/playerComponentsManager.h"
#include "devices/lasers/laserShield.h"
#include "platform/ui/uiSlider.h"

void setLaserRefractions::setCurrentPlayer(ref<sceneObject> newPlayer) {
    objectToChange = newPlayer;
    const auto abilities = partOf(newPlayer, &playerComponentsManager::mainPlayerAbilitiesSystem);
    const auto ability = abilities ? abilities->getAbilityByName(shieldAbilityName) : nullptr;
    currentPlayerShieldSystem = ability ? ability->object().get<laserShield>() : nullptr;
}

void setLaserRefractions::getSliderValue(ref<uiSlider> slider) {
    if (!slider) return;
    const int value = toInt(slider->value);
    if (currentPlayerShieldSystem) currentPlayerShieldSystem->setLaserRefractionLimit(value);
    writeText(textValue, value ? toText(value) : "");
}
