/*
 * Asks a context by dynamic_cast what it can provide and keeps the answers in the fields that
 * elements of a graph use later. A call replaces all six fields, so nothing of a former context
 * stays behind.
 */
#include "ai/graph/agent/agentComponents.h"

namespace PlixModules::PlixCognet::Content::AI {

void agentComponents::findComponents(const ref<IContext>& context) {
    IContext* const source = context.get();
    const auto* const movementProvider = dynamic_cast<Contexts::IMovementProvider*>(source);
    const auto* const movementScannerProvider = dynamic_cast<Contexts::IMovementScannerProvider*>(source);
    const auto* const environmentScannerProvider = dynamic_cast<Contexts::IEnvironmentScannerProvider*>(source);
    // If the context is null or lacks the interface, the cast gives null and the field becomes
    // empty.
    movement = movementProvider ? movementProvider->Movement() : nullptr;
    movementScanner = movementScannerProvider ? movementScannerProvider->MovementScanner() : nullptr;
    environmentScanner = environmentScannerProvider ? environmentScannerProvider->EnvironmentScanner() : nullptr;
    nearbyObjectsProvider = dynamic_cast<Contexts::INearbyObjectsProvider*>(source);
    moveTargetProvider = dynamic_cast<Contexts::IMoveTargetProvider*>(source);
    waypointsProvider = dynamic_cast<Contexts::IWaypointsProvider*>(source);
}

}
