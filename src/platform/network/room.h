#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <string>

class sceneObject;

/// The players who are in the game together. Without a connection it is a room of one, whose master is the player.
namespace room {

// The way into a room with others. How each call ended is told later to every `roomListener`, between frames.
void connect(const std::string& address = {});  ///< None: game.json's, else this machine's, where a server starts if there is none.
void setVersion(const std::string&);            ///< Of the game, right after `connect`: only players with the same one meet.
void disconnect();
void joinRandom();
void open(const std::string& name, int capacity);  ///< A new room for so many players; its maker joins it.

bool isConnected();
bool wasVersionRefused();        ///< The last server was there, but plays another version of the game.
bool isConnectingOrConnected();  ///< Connected, or connecting: frames must keep to real time.
int playerCount();               ///< This one included.
bool isMaster();                 ///< Decides over what belongs to nobody, such as the room's enemies.
double time();                   ///< Seconds, the same for all players; alone, the game's.

/// A copy of a template, with a `sharedObject`, in every player's scene: the player's own, or with `ofRoom` the master's,
/// which stays when its maker leaves. Others take only what lies in templates/NetObjects/.
ref<sceneObject> spawn(const std::string& templateName, vector3 position, rotation = {}, bool ofRoom = false);
void destroy(ref<sceneObject>);  ///< Everywhere.

std::string statusReport();  ///< How the connection is, and what is there: for trials. Alone it is empty.

}

/// An interface for components: what becomes of the player's way into a room. Active ones are called, between frames.
class roomListener {
public:
    virtual ~roomListener() = 0;

    virtual void connected() {}

    virtual void disconnected() {}  ///< Or nobody could be reached.

    virtual void opened() {}

    virtual void openFailed() {}

    virtual void joined() {}  ///< After `opened`, for who opened the room.

    virtual void joinFailed() {}

    virtual void masterChanged() {}
};
