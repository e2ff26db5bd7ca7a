#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <string>

class sceneObject;

/// The players who are in the game together. Without a connection it is a room of one, whose master is the player.
namespace room {

bool isConnected();
int players();                                ///< This one included.
bool isMaster();                              ///< Decides over what belongs to nobody, such as the room's enemies.

/// A copy of a template, with a `sharedObject`, in every player's scene: the player's own, or with `ofRoom` the master's,
/// which stays when its maker leaves.
ref<sceneObject> create(const std::string& templateName, vector3 position, rotation = {}, bool ofRoom = false);
void destroy(ref<sceneObject>);               ///< Everywhere.

}
