#pragma once
#include "platform/network/inside/packets.h"

class sharedObject;

namespace network {

/// Whether it is active, and what its `shares` hold.
sharedState stateOf(const sharedObject&);
void apply(const sharedState&, sharedObject&);  ///< What does not fit is left out.
/// Calls an operation for another player, if the object's `calls` list it and it takes this value.
void handleRemoteCall(sharedObject&, const std::string& operation, const anyValue& value);

}
