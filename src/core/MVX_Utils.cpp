#include "core/MVX_Utils.h"
#include "character/locomotion/playerController.h"
#include "core/mainManagerAdministrator.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/screen.h"

// Time and sound

float MVX_Utils::getCurrentDeltaTime() { return gameTime().scale > 0 ? 1 / gameTime().scale : 1; }

float MVX_Utils::getCurrentScaleTime() { return gameTime().scale == 1 ? 1 : gameClock::regularStep / gameTime().fixedStep; }

void MVX_Utils::checkAudioSourcePitch(ref<soundSource> audioSourceToCheck) {
    const float scale = gameTime().scale;
    if (audioSourceToCheck) audioSourceToCheck->pitch = scale > 0 ? scale : 1;  // in a standstill it would never end
}

// Vectors

vector3 MVX_Utils::ClampMagnitude(vector3 v, float max, float min) {
    const double squared = lengthSquared(v);
    if (squared > static_cast<double>(max) * max) return normalized(v) * max;
    if (squared < static_cast<double>(min) * min) return normalized(v) * min;
    return v;
}

vector2 MVX_Utils::getScreenResolution() { return screenSize(); }

// The scene

/// The first player, or whom somebody plays in his place. A scene for one may lack the manager of several.
ref<sceneObject> MVX_Utils::findMainPlayerOnScene() {
    const auto players = world().first<playerCharactersManager>();
    if (!players) {
        for (const auto& controller : world().all<playerController>())
            if (!controller->isCharacterUsedByAI()) return &controller->object();
        return nullptr;
    }
    for (const auto& one : players->playerList)
        if (isPlayed(one->playerControllerSceneObject)) return one->playerControllerSceneObject;
    return players->getMainPlayerSceneObject();
}

bool MVX_Utils::isPlayed(const ref<sceneObject>& character) {
    const auto controller = partOf(character, &playerComponentsManager::mainPlayerController);
    return character && character->isActiveInScene() && !(controller && controller->isCharacterUsedByAI());
}

void MVX_Utils::instantiateMainManagerOnSceneWithType(const std::string& mainManagerName, const classInfo& typeToSearch) {
    if (const auto administrator = world().first<mainManagerAdministrator>())
        administrator->addMainManagerToSceneWithType(mainManagerName, typeToSearch);
}

void MVX_Utils::addAllMainManagersToScene() {
    if (const auto administrator = world().first<mainManagerAdministrator>()) administrator->addAllMainManagersToScene();
    else
        logInformation(
                "No Main Manager Administrator located, make sure to drop the player template on the scene or create a new player character");
}
