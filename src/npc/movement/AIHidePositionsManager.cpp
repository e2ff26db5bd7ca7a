#include "npc/movement/AIHidePositionsManager.h"

void AIHidePositionsManager::addNewWayPoint() {
    const ref<transform> last = hidePositionList.empty() ? nullptr : hidePositionList.back();
    transform& point = world().create(std::to_string(hidePositionList.size() + 1), &object())->transform;
    point.setPosition(last ? last->position() + last->forward() : object().transform.position());
    hidePositionList.push_back(&point);
}
