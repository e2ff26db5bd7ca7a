#include "devices/puzzles/waypointPlayerPathSystem.h"
#include "blocks/countdown.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/lineDrawer.h"
#include "world/map/mapObjectInformation.h"
#include "world/map/screenObjectivesSystem.h"
#include "world/missions/missionScreen.h"

void waypointPlayerPathSystem::start() {
    if (inOrder && !showOneByOne && useLineRenderer) {
        lineRenderer = object().getOrAdd<lineDrawer>();
        lineRenderer->setWidth(lineRendererWidth);
        lineRenderer->setPointCount(0);
    }
    if (!screenObjectivesManager) screenObjectivesManager = MVX_Utils::findOrCreateManager<screenObjectivesSystem>(mainManagerName);
}

std::string waypointPlayerPathSystem::convertSeconds() const { return clockText(totalSecondsTimer); }

void waypointPlayerPathSystem::playAudioSourceShoot(ref<soundClip> clip) {
    if (audioSource && clip) audioSource->playOnce(clip);
}

void waypointPlayerPathSystem::showMapIcon(std::size_t index) {
    const auto information =
            index < wayPoints.size() && wayPoints[index]->point ? wayPoints[index]->point->object().get<mapObjectInformation>() : nullptr;
    if (information) information->createMapIconInfo();
}

void waypointPlayerPathSystem::setCurrentUser(ref<sceneObject> user) {
    nextUser = user;
    if (!pathActive) currentUser = user;
}

void waypointPlayerPathSystem::resetPath() {
    if (pathActive) endPath();
    if (const auto next = std::exchange(nextUser, nullptr)) currentUser = next;
    if (!currentUser) currentUser = MVX_Utils::findMainPlayerOnScene();
    mainPlayerComponentsManager = currentUser ? currentUser->get<playerComponentsManager>() : nullptr;
    if (!mainPlayerComponentsManager) return;
    const auto states = mainPlayerComponentsManager->getPlayerStatesManager();
    audioSource = states ? states->getAudioSourceElement("Timer Audio Source") : nullptr;
    gameInfoHudManager = mainPlayerComponentsManager->getGameInfoHudManager();
    pointsReached = 0;
    pointsNumber = static_cast<int>(wayPoints.size());
    totalSecondsTimer = secondsToComplete + minutesToComplete * 60;
    points.clear();
    for (const auto& wayPoint : wayPoints) {
        wayPoint->reached = false;
        if (wayPoint->point) points.push_back(&wayPoint->point->object());
    }
    for (std::size_t i = 0; i < (showOneByOne ? std::min<std::size_t>(wayPoints.size(), 1) : wayPoints.size()); ++i) showMapIcon(i);
    pathActive = true;
    if (const auto screen = useTimer ? missionScreen::of(currentUser) : nullptr)
        screen->write(this, {.time = convertSeconds(), .showsTime = true});
    if (lineRenderer) lineRenderer->setEnabled(true);
}

void waypointPlayerPathSystem::endPath() {
    pathActive = false;
    if (const auto screen = missionScreen::of(currentUser)) screen->remove(this);
    if (screenObjectivesManager) screenObjectivesManager->removeSceneObjectListFromList(points);
    if (lineRenderer) lineRenderer->setEnabled(false);
}

void waypointPlayerPathSystem::switchedOff() {
    if (pathActive) endPath();
}

void waypointPlayerPathSystem::stopPath() {
    if (!pathActive) return;
    endPath();
    playAudioSourceShoot(pathUncompleteAudioSound);
    eventOnPathIncomplete();
}

void waypointPlayerPathSystem::frame() {
    if (!pathActive) return;
    if (!currentUser) return stopPath();
    if (useTimer) {
        const float previousTime = totalSecondsTimer;
        totalSecondsTimer -= frameTime() * timerSpeed;
        if (const auto screen = missionScreen::of(currentUser)) screen->writeTime(this, convertSeconds());
        if (secondTimerSound && isTickBetween(previousTime, totalSecondsTimer, secondSoundTimerLowerThan))
            playAudioSourceShoot(secondTimerSound);
        if (totalSecondsTimer <= 0) return stopPath();
    }
    drawLine();
}

void waypointPlayerPathSystem::drawLine() {
    if (!lineRenderer) return;
    std::vector<vector3> remaining;
    for (const auto& wayPoint : wayPoints)
        if (!wayPoint->reached && wayPoint->point) remaining.push_back(wayPoint->point->position());
    lineRenderer->startColor = lineRenderer->endColor = lineRendererColor;
    lineRenderer->setPoints(remaining);
}

void waypointPlayerPathSystem::pointReached(ref<transform> point) {
    if (!pathActive || !point) return;
    if (showOneByOne || inOrder) {
        if (pointsReached >= pointsNumber || !(wayPoints[pointsReached]->point == point)) return stopPath();
        wayPoints[pointsReached++]->reached = true;
        if (showOneByOne) showMapIcon(pointsReached);
    } else {
        const int previousCount = pointsReached;
        for (const auto& wayPoint : wayPoints)
            if (wayPoint->point == point && !std::exchange(wayPoint->reached, true)) ++pointsReached;
        if (pointsReached == previousCount) return;
    }
    playAudioSourceShoot(pointReachedSound);
    if (pointsReached < pointsNumber) {
        if (useTimer) totalSecondsTimer += extraTimePerPoint;
        return;
    }
    endPath();
    playAudioSourceShoot(pathCompleteAudioSound);
    eventOnPathComplete();
}

void waypointPlayerPathSystem::addNewWayPoint() {
    const ref<sceneObject> newObject = world().create(toText(static_cast<int>(wayPoints.size()) + 1), &object());
    if (!wayPoints.empty() && wayPoints.back()->point) {
        const transform& last = *wayPoints.back()->point;
        newObject->transform.setPose(last.position() + last.forward() * wayPoints.back()->triggerRadius * 3, last.rotation());
    }
    const auto information = newObject->add<mapObjectInformation>();
    information->setPathElementInfo(showOffScreenIcon, showMapWindowIcon, showDistance);
    information->setEnabled(false);
    wayPoints.push_back(std::make_shared<wayPointInfo>(wayPointInfo{newObject->name, &newObject->transform, false, triggerRadius}));
}

void waypointPlayerPathSystem::renamePoints() {
    for (std::size_t i = 0; i < wayPoints.size(); ++i) {
        wayPoints[i]->Name = toText(static_cast<int>(i) + 1);
        if (wayPoints[i]->point) wayPoints[i]->point->object().name = wayPoints[i]->Name;
    }
}
