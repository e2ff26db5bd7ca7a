#pragma once
#include "blocks/occupants.h"
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class characterFactionManager;
class material;
class meshRenderer;
class playerController;

/// Tall grass: whoever is in it can't be seen. Its zone is any trigger on the object, or is made from the corners of a polygon.
class hideFromEnemiesSystem : public component {
public:
    struct hiddenCharacterInfo {
        std::string name;
        ref<sceneObject> characterSceneObject;
        ref<playerController> playerControllerManager;
        ref<characterFactionManager> factionManager;
        bool hidden = false;
        bool canBeHidden = true;  ///< False for a while after it was detected.

    private:
        friend class hideFromEnemiesSystem;
        timestamp lastTimeDiscovered, lastTimeCheckIfCharacterCanBeHiddenAgain;
    };

    layerMask layerToCharacters = layerMask::all;
    bool characterNeedToCrouch = false;
    float timeDelayToHidenAgainIfDiscovered = 0;
    float checkIfCharacterCanBeHiddenAgainRate = 0.5f;
    bool useCharacterStateIcon = false;
    std::string visibleCharacterStateName, notVisibleCharacterStateName;
    std::vector<shared<hiddenCharacterInfo>> hiddenCharacterInfoList;

    std::string triggerLayer;
    ref<material> triggerMaterial;
    ref<sceneObject> wallRenderer;
    ref<meshRenderer> mainMeshRenderer;
    vector2 newPositionOffset;                   ///< Of a new corner from the last one, along x and z.
    std::vector<ref<transform>> vertexPosition;  ///< Corners, in the plane of the object's x and y.

    void checkTriggerInfo(ref<collider> col, bool isEnter);
    void setCharacterState(const std::string& stateName, int characterIndex);
    void addNewVertex(int insertAtIndex);  ///< After that one, or as the last one with -1.
    void renameAllVertex();
    void removeVertex(int vertexIndex);
    void removeAllVertex();
    void removeUpOffset();  ///< Sets local z to 0.
    void createTileElement();

protected:
    void created() override;
    void frame() override;

    void triggerEntered(ref<collider> c) override { checkTriggerInfo(c, true); }

    void triggerLeft(ref<collider> c) override { checkTriggerInfo(c, false); }

    void switchedOff() override;

private:
    void addCharacter(const ref<sceneObject>& character);
    void removeCharacter(const ref<sceneObject>& character);
    void setHidden(hiddenCharacterInfo&, bool state);
    bool checkCanHide(hiddenCharacterInfo&);
    occupants zoneOccupants;
};
