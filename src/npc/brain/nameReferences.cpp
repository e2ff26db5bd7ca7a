#include "platform/scene/loading.h"

/// `--check-data` reports unknown factions: their members would fight nobody.
static const nameReferences factions({"factionSystem.factionList.Name"},
        {"factionSystem.factionList.relationWithFactions.factionName", "characterFactionManager.factionName",
                "manageAITarget.factionToChangeName", "findObjectivesSystem.factionToFollowAsPartner",
                "brainwashAIProjectile.factionToConfigure", "characterFactionManager.changeCharacterToFaction()",
                "characterFactionManager.changeCharacterToFactionAndCleanTargetListIngame()",
                "characterFactionManager.setFriendRelationWithFactionByName()",
                "characterFactionManager.setEnemyRelationWithFactionByName()",
                "characterFactionManager.setNeutralRelationWithFactionByName()"});
