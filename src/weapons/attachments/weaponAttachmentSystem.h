#pragma once
#include "weapons/attachments/attachmentPanels.h"

class IKWeaponSystem;
class playerWeaponsManager;
class playerWeaponSystem;
class soundClip;
class soundSource;

/// Something that can sit on a place of a weapon. Its events say what that does: they call setters of the weapon, or those of
/// the weapons manager, which then act on this weapon. While it works they may come again, after something else has gone.
struct attachmentInfo {
    std::string Name;
    bool attachmentEnabled = true;           ///< One has it …
    bool attachmentActive = false;           ///< … has chosen it …
    bool currentlyActive = false;            ///< … and it works.
    bool attachmentUseHUD = false;           ///< It is a weapon itself, with a counter.
    bool onlyEnabledWhileCarrying = false;   ///< Holstered, it does nothing.
    ref<sceneObject> attachmentSceneObject;  ///< Its model.
    event<> activateEvent, deactivateEvent;
    shared<attachmentSlot> attachmentSlotManager;
    ref<soundClip> selectAttachmentSound;
    bool useEventOnPress = false, useEventOnPressDown = false, useEventOnPressUp = false;
    event<> eventOnPress, eventOnPressDown, eventOnPressUp;
    bool useEventHandPosition = false;  ///< The free hand holds it.
    event<> activateEventHandPosition, deactivateEventHandPosition;
    bool useAttachmentHoverInfo = false;
    std::string attachmentHoverInfo;
};

/// A place of a weapon, and all that fits there. At most one of it is chosen.
struct attachmentPlace {
    std::string Name;
    bool attachmentPlaceEnabled = true;  ///< One has something for it.
    std::string noAttachmentText;
    std::vector<shared<attachmentInfo>> attachmentPlaceInfoList;
    ref<transform> attachmentPlaceTransform;
    /// For `useOffsetPanels`.
    ref<transform> offsetAttachmentPlaceTransform, offsetAttachmentPointTransform, dualWeaponOffsetAttachmentPlaceTransform;
    std::vector<ref<sceneObject>> objectToReplace;  ///< What sits there without any.
    shared<attachmentIcon> attachmentIconManager;
    int currentAttachmentSelectedIndex = 0;  ///< Counted from 1; 0: nothing.
};

/// What a saved game keeps of them, in the order of the weapon's lists.
struct persistanceAttachmentInfo {
    bool attachmentEnabled = false, attachmentActive = false;
};

struct persistanceWeaponAttachmentPlaceInfo {
    bool attachmentPlaceEnabled = false;
    std::vector<shared<persistanceAttachmentInfo>> attachmentList;
};

/// What can be fitted to a firearm, and the editor in which its carrier chooses. It stands below the weapon.
class weaponAttachmentSystem : public component {
public:
    std::vector<shared<attachmentPlace>> attachmentInfoList;
    bool setPickedAttachments = true;  ///< What one has just found sits on the weapon at once.
    ref<soundSource> mainAudioSource;
    ref<soundClip> removeAttachmentSound, startEditWeaponSound, stopEditWeaponSound;
    ref<playerWeaponsManager> weaponsManager;
    ref<playerWeaponSystem> weaponSystem;
    ref<IKWeaponSystem> IKWeaponManager;
    bool showElementSettings = false, showGizmo = false, showDualWeaponsGizmo = false, showDebugPrint = false;

    // The editor
    bool canEditWeaponWithoutAttchments = true;
    bool canChangeAttachmentWithNumberKeys = true;
    bool useSmoothTransitionFreeCamera = true, useSmoothTransitionLockedCamera = true;
    float thirdPersonCameraMovementSpeed = 0.8f;  ///< Metres a second.
    bool useOffsetPanels = false;
    float UILinesScaleMultiplier = 0.1f, dualWeaponOffsetScale = 0.5f;
    bool disableHUDWhenEditingAttachments = false, showCurrentAttachmentHoverInfo = false;
    ref<sceneObject> attachmentInfoSceneObject, attachmentSlotSceneObject, weaponAttachmentsMenu;
    ref<transform> attachmentHoverInfoPanelSceneObject;
    ref<uiText> attachmentHoverInfoText;
    ref<camera> weaponsCamera;

    bool attachmentsActiveInWeapon = false;
    bool editingAttachments = false;
    bool usingDualWeapon = false;  ///< Two weapons are edited: the right one moves the camera.
    bool adjustThirdPersonCameraActive = true;
    ref<weaponAttachmentSystem> secondaryWeaponAttachmentSystem;

    void assignWeaponToAttachment(ref<IKWeaponSystem> rig);
    void removeWeaponFromAttachment();

    // Choosing
    bool hasAttachment(const std::string& attachmentName) const;  ///< Fitted or not.
    bool pickupAttachment(const std::string& attachmentName);     ///< False: there is none, or one has it.
    void enableAllAttachments();
    void setAttachmentState(bool state, int attachmentInfoListIndex, int attachmentPlaceListIndex, const std::string& attachmentName);
    void checkPressedAttachmentButton(ref<uiButton> pressedButton);
    void setAttachmentsState(bool state, bool changeCurrentState);

    void checkAttachmentsOnDrawWeapon() { setAttachmentsState(true, false); }

    void checkAttachmentsOnKeepWeapon() { setAttachmentsState(false, false); }

    void checkAttachmentsHUD();
    void useEventOnPress();
    void useEventOnPressDown();
    void useEventOnPressUp();
    void setAttachmentInitialState();  ///< Only what is chosen works: at the start, and after the three setters below.
    std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> getPersistanceAttachmentWeaponInfoList() const;
    void initializeAttachmentValues(const std::vector<shared<persistanceWeaponAttachmentPlaceInfo>>& saved);
    void enableOrDisableAllAttachmentPlaces(bool value);
    void enableOrDisableAllAttachment(bool value, int attachmentPlaceIndex);

    // Editing
    void openOrCloseWeaponAttachmentEditor(bool state);
    void cancelWeaponAttachmentEditor();  ///< At once, and all is as before.

    bool canBeOpened() const { return canEditWeaponWithoutAttchments || attachmentsActiveInWeapon; }

    void setAdjustThirdPersonCameraActiveState(bool state) { adjustThirdPersonCameraActive = state; }

    void setSecondaryWeaponAttachmentSystem(ref<weaponAttachmentSystem> other) { secondaryWeaponAttachmentSystem = other; }

    void setUsingDualWeaponState(bool state) { usingDualWeapon = state; }

    bool canUseSmoothTransition() const;
    void adjustThirdPersonCamera();

protected:
    void frame() override;
    void beforeDrawing() override;
    void switchedOff() override;

private:
    template <class F>
    void forEachEnabled(F&& f) const {
        for (const auto& place : attachmentInfoList)
            if (place->attachmentPlaceEnabled)
                for (const auto& option : place->attachmentPlaceInfoList)
                    if (option->attachmentEnabled) f(*option);
    }

    bool canWorkNow(const attachmentInfo& option) const;  // some do nothing in a holster
    void reapplyAttachmentEvents(const std::vector<shared<attachmentInfo>>& affected);
    void updateShownParts(attachmentPlace& place);
    void updateSelectedIcons(const attachmentPlace& place);  // on its panel
    void playSound(const ref<soundClip>& clip);
    bool attachmentChecked = false;

    // The editor
    void updateEditor();                 // each frame while it is open, and until it has closed
    bool isEditedInFirstPerson() const;  // in first person, or on the way there
    bool isReadyToEdit() const;
    void instantiateAttachmentIcons();
    void makePanels();
    void hidePanels();
    void activateAttachmentUIPanels();
    void drawLeaderLine(const attachmentIcon& panel, vector2 point);
    void handleNumberKeys();
    void updateHoverInfo();
    shared<attachmentInfo> optionAt(vector2 pixels) const;
    void showHoverInfo(const shared<attachmentInfo>& option);
    routine adjustThirdPersonCameraRoutine();
    void setMovingCameraState(bool state);
    void returnCameraAtOnce();
    routineSlot mainCameraMovement;
    std::vector<ref<sceneObject>> attachmentIconSceneObjectList;
    ref<sceneObject> currentWeaponAttachmentsMenu;
    shared<attachmentInfo> currentHoverAttachmentInfo;
    int currentAmountAttachments = 0;
    bool chechAttachmentPlaces = false;  // the panels wait until the weapon has come to rest
    bool currentlyOnFirstPerson = false, movingToFirstPerson = false, setFirstPersonForAttachmentEditor = false;
    bool movingCamera = false;
};
