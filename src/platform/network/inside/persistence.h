#pragma once

struct _ENetPeer;

namespace network {

/// ENet doubles its patience with each lost packet, and gives somebody up after four: on a bad line that happens every minute.
/// So it sends again as soon as an answer is late, and only who is silent for five seconds is gone. To be called before each service.
void keepTrying(_ENetPeer&);
void tryAtOnce(_ENetPeer&);                   ///< The oldest that is unanswered.
void beginTrying(_ENetPeer&);                 ///< Once, when the peer connects.

}
