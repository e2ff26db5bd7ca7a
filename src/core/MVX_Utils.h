#pragma once
#include "platform/scene/scene.h"

class artificialObjectGravity;
class camera;
class meleeWeaponsGrabbedManager;
class soundSource;
class texture;
class weaponObjectInfo;

/// What the whole game shares: distances, time under slow motion, the scene's player and managers, and short ways to do
/// something to a character. Every operation on a character does nothing when there is none, or when it lacks the part.
class MVX_Utils {
public:
    /// The unit directions of a swipe over the screen.
    struct swipeDirections {
        static constexpr vector2 up{0, 1}, down{0, -1}, right{1, 0}, left{-1, 0};
    };

    // Time and sound.
    static float getCurrentDeltaTime();  ///< 1 / time scale: turns a scaled frame time into the real one.
    static float getCurrentScaleTime();
    static void checkAudioSourcePitch(ref<soundSource> audioSourceToCheck);  ///< Sounds slow down with slow motion.

    // Vectors.
    static float distance(vector3 positionA, vector3 positionB) { return ::distance(positionA, positionB); }

    static vector3 ClampMagnitude(vector3 v, float max, float min);

    static float Abs(float f) { return std::fabs(f); }

    static vector2 getScreenResolution();

    // The scene.
    static ref<sceneObject> findMainPlayerOnScene();
    static bool isPlayed(const ref<sceneObject>& character);  ///< He is there, and the game doesn't lead him.
    static void instantiateMainManagerOnSceneWithType(const std::string& mainManagerName, const classInfo& typeToSearch);
    static void addAllMainManagersToScene();

    /// The scene's manager of that class, made under its display name when the scene has none: "Decal Manager".
    template <class T>
    static ref<T> findOrCreateManager(const std::string& mainManagerName) {
        instantiateMainManagerOnSceneWithType(mainManagerName, classOf<T>());
        return world().first<T>();
    }

    // Characters.
    static void pauseOrResumeAIOnScene(bool paused);
    static void pauseOrResumeAllCharactersScene(bool paused);
    static void removeEnemiesFromNewFriendFaction(ref<transform> characterTransform);
    static void setGravityValueOnObjectFromPlayerValues(ref<artificialObjectGravity> newArtificialObjectGravity,
            ref<sceneObject> currentPlayer, float gravityForceForCircumnavigationOnProjectile);
    static void eventOnPressingKeyboardInput(int controllerNumber);
    static void eventOnPressingGamepadInput(int controllerNumber);

    // What a character holds.
    static void checkDropObject(ref<sceneObject> objectToDrop);
    static void dropObject(ref<sceneObject> character, ref<sceneObject> objectToDrop);
    static void dropObject(ref<sceneObject> character);
    static void dropObjectIfNotGrabbedPhysically(ref<sceneObject> character, bool dropIfGrabbedPhysicallyWithIK);
    static void checkIfKeepGrabbedObjectDuringAction(ref<sceneObject> character, bool keepGrabbedObjectOnActionIfNotDropped,
            bool keepGrabbedObject);

    static void disableKeepGrabbedObjectStateAfterAction(ref<sceneObject> character) {
        checkIfKeepGrabbedObjectDuringAction(character, true, false);
    }

    static void keepMeleeWeaponGrabbed(ref<sceneObject> character);
    static void drawMeleeWeaponGrabbed(ref<sceneObject> character);
    static ref<weaponObjectInfo> getMeleeWeaponObjectInfo(const std::string& weaponName, ref<meleeWeaponsGrabbedManager> manager);

    // Abilities and slow motion.
    static void enableOrDisableAbilityGroupByName(ref<transform> characterTransform, bool state,
            const std::vector<std::string>& abilityNameList);
    static void activateAbilityByName(ref<transform> characterTransform, const std::string& abilityName, bool abilityIsTemporallyActivated);
    static bool checkIfAbilitiesOnUseOrCooldown(ref<transform> characterTransform, const std::string& abilityName);
    static void activateTimeBulletXSeconds(float timeBulletDuration, float timeScale);

    // Drawn in development views only, which the game has none of.
    static void drawGizmoArrow(vector3, vector3, color, float, float) {}

    static void ForGizmo(vector3, vector3, float, float) {}

    static void ForDebug(vector3, vector3, float, float) {}

    static void ForDebug(vector3, vector3, color, float, float) {}

    static void drawCapsuleGizmo(vector3, vector3, float, color, color, vector3, vector3, float) {}

    static void drawRectangleGizmo(vector3, rotation, vector3, vector3, color) {}

    // For tools that edit a scene; in the game they do nothing.
    static void updateComponent(const ref<objectBase>&) {}

    static void updateDirtyScene(const std::string&, ref<sceneObject>) {}

    static void setActiveSceneObjectInEditor(ref<sceneObject>) {}

    static ref<sceneObject> getActiveSceneObjectInEditor() { return {}; }

    static bool isCurrentSelectionActiveSceneObject(ref<sceneObject>) { return false; }

    static ref<camera> getCameraEditor() { return {}; }

    static ref<objectBase> getLoadAssetAtPath(const std::string&) { return {}; }

    static void alignViewToObject(ref<transform>) {}

    static bool isApplicationPlaying() { return false; }

    static ref<sceneObject> createTemplate(const std::string&, const std::string&, ref<sceneObject>) { return {}; }

    static ref<sceneObject> instantiateTemplateInScene(const std::string&, const std::string&, layerMask) { return {}; }

    template <class... A>
    static void createInventoryWeapon(A&&...) {}

    template <class... A>
    static void createInventoryObject(A&&...) {}

    template <class... A>
    static void createSettingsListTemplate(A&&...) {}

    static void createInventoryWeaponAmmo(const std::string&, const std::string&, ref<sceneObject>, ref<texture>, const std::string&, int) {
    }
};
