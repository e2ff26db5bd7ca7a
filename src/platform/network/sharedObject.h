#pragma once
#include "platform/scene/component.h"

/// A thing that all players of a room have in their scene. One of them owns it: that one's game decides over it, the
/// others show what they are told. Outside a room everything is the player's own.
/// Its place, whether it is active and what its animator does go by themselves.
class sharedObject : public component {
public:
    std::vector<std::string> calls;   ///< Operations of its object's components that other players may call.
    std::vector<std::string> shares;  ///< Fields that its owner's game tells the others: "roomEnemy.healthAmount".
    bool ofRoom = false;              ///< Only the room may own it: one that another player makes as his own is ignored.
    int most = 64;                    ///< So many may one owner have at the same time.
    ref<sceneObject> forOthers;       ///< A template that all others make in its place: what they see of it costs them little.
    ref<sceneObject> moving;          ///< What of it moves in its owner's game; none: the object itself.
    ref<sceneObject> doll;            ///< What shows it in all others, and sleeps at its owner's; none: what moves.
    bool dollIsFree = false;          ///< It moves by itself from now on, whatever its owner told last.

    bool isMine() const;
    /// Calls one of them in the games of all players in the room, this one included; at once where nobody else is there.
    void callEverywhere(const std::string& operation, const anyValue& value);

    void callEverywhere(const std::string& operation) { callEverywhere(operation, {}); }

protected:
    void dataLoaded() override;

private:
    friend class roomSystem;
    int objectNumber_ = -1;  // in the room; none while the player is alone
};

/// Whether this player's game decides over it, as over all that nobody shares.
bool hasAuthorityOver(const sceneObject&);
