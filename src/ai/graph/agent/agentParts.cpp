/*
 * Fills the fields of agentParts from whatever interfaces the context implements; what it does not
 * implement becomes empty.
 */
#include "ai/graph/agent/agentParts.h"

namespace PlixModules::PlixCognet::Content::AI {

void agentParts::findParts(const ref<IContext>& of) {
    IContext* const who = of.get();
    const auto* const moves = dynamic_cast<Contexts::IMovementProvider*>(who);
    const auto* const finds = dynamic_cast<Contexts::IMovementScannerProvider*>(who);
    const auto* const sees = dynamic_cast<Contexts::IEnvironmentScannerProvider*>(who);
    // This is what the provider returns now: if it hands out another object later, the field does
    // not follow by itself.
    movement = moves ? moves->Movement() : nullptr;
    movementScanner = finds ? finds->MovementScanner() : nullptr;
    environmentScanner = sees ? sees->EnvironmentScanner() : nullptr;
    nearbyObjectsProvider = dynamic_cast<Contexts::INearbyObjectsProvider*>(who);
    moveTargetProvider = dynamic_cast<Contexts::IMoveTargetProvider*>(who);
    waypointsProvider = dynamic_cast<Contexts::IWaypointsProvider*>(who);
}

}
