#pragma once
#include "platform/network/inside/packets.h"

class sharedObject;

namespace network {

/// Whether it is active, and what its `shares` hold.
sharedState stateOf(const sharedObject&);
void apply(const sharedState&, sharedObject&);     ///< What does not fit is left out.
/// One of its object's operations, by another player: only what stands in its `calls`, and only with what that one takes.
void handleRpc(sharedObject&, const std::string& operation, const argument& value);

}
