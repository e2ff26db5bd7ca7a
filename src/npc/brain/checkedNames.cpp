#include "platform/scene/loading.h"

/// `--check-data` tells a faction that nobody knows: who belongs to it would fight nobody.
static const checkedNames factions({"factionSystem.factionList.Name"}, {"factionSystem.factionList.relationWithFactions.factionName", "characterFactionManager.factionName",
    "manageAITarget.factionToChangeName", "findObjectivesSystem.factionToFollowAsPartner", "brainwashAIProjectile.factionToConfigure",
    "characterFactionManager.changeCharacterToFaction()", "characterFactionManager.changeCharacterToFactionAndCleanTargetListIngame()", "characterFactionManager.setFriendRelationWithFactionByName()",
    "characterFactionManager.setEnemyRelationWithFactionByName()", "characterFactionManager.setNeutralRelationWithFactionByName()"});
