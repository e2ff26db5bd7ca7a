#pragma once
#include "ui/targets/targetInfo.h"

class playerDamageOnScreenInfoSystem;

/// Passes the numbers of all hits on to all players.
class damageOnScreenInfoSystem : public component {
public:
    bool showDamageActive = true;  ///< Otherwise nothing is registered, nor passed on.
    std::vector<shared<targetInfo>> targetInfoList;
    std::vector<ref<playerDamageOnScreenInfoSystem>> playerDamageOnScreenInfoSystemList;
    int currentID = 0;  ///< The next one, for targets and players.

    void addNewPlayer(ref<playerDamageOnScreenInfoSystem> newPlayer);  ///< It gets the targets that are there already.
    /// Answers its identifier; -1 while the numbers are switched off.
    int addNewTarget(ref<transform> newTarget, bool removeDamageInScreenOnDeathValue, vector3 iconOffset);
    bool isTarget(int objectId) const;
    void setDamageInfo(int objectId, float amount, bool isDamage, vector3 direction, float remainingHealth,
            float criticalDamageProbability);
    void removeElementFromList(int objectId);
    void removeElementFromTargetListCalledByPlayer(int objectId, ref<sceneObject> currentPlayer);  ///< That one has removed it by itself.
};
