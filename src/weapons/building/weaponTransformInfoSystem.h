#pragma once
#include "platform/scene/component.h"

class weaponTransformData;

/// For tools: carries the places of a weapon, in named lists, from one rebuilt rig to the next, and moves whole groups of them.
class weaponTransformInfoSystem : public component {
public:
    struct weaponsTransformInfo {
        std::string Name;
        std::vector<ref<transform>> objectTransformInfoList;
    };

    std::vector<shared<weaponsTransformInfo>> weaponsTransformInfoList;
    ref<weaponTransformData> mainWeaponTransformData;
    int weaponID = 0;  ///< Places of another weapon are refused.

    std::string newListToAddName;
    ref<transform> newListToAddParent;
    std::string currentListName;
    int numberOfElements = 0;  ///< Places that were set last.

    ref<transform> mainWeaponTransform;
    std::vector<ref<transform>> mainWeaponPositionsParentThirdPerson, mainWeaponPositionChildsThirdPerson;
    float currentOffsetParentThirdPerson = 0;
    std::vector<ref<transform>> mainWeaponPositionsParentFirstPerson, mainWeaponPositionChildsFirstPerson;
    float currentOffsetParentFirstPerson = 0;

    void addNewList();
    void addNewEmptyList();
    void copyTransformValuesToBuffer();
    void pasteTransformValuesToBuffer();
    int getListIndex(const std::string& listName) const;  ///< Among those that are stored; -1: none.
    void cleanPositionsOnScriptable();
    void getMainWeaponPositionChildsThirdPerson();
    void getMainWeaponPositionChildsFirstPerson();
    void setCurrentOffsetParentOnThirdPerson();
    void setCurrentOffsetParentOnFirstPerson();
    void adjustDrawKeepPositionToWeaponPosition();  ///< It is kept where it is now.
};
