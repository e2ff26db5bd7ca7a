#include "platform/physics/inside/convexPair.h"
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

gap gapBetween(const btConvexShape& a, const btTransform& placeOfA, const btConvexShape& b, const btTransform& placeOfB) {
    btVoronoiSimplexSolver simplex;
    btGjkPairDetector detector(&a, &b, &simplex, nullptr);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = placeOfA;
    input.m_transformB = placeOfB;
    btPointCollector found;
    detector.getClosestPoints(input, found, nullptr);
    if (!found.m_hasResult) return {};
    return {found.m_distance, found.m_normalOnBInWorld, found.m_pointInWorld};
}

float wayUntil(const btConvexShape& a, btTransform placeOfA, const btVector3& way, float longest,
               const btConvexShape& b, const btTransform& placeOfB, gap& there, bool& touching) {
    constexpr float grazing = 0.005f;         // what rests on a surface may have sunk in a little
    constexpr float near = 1e-4f;
    const btVector3 start = placeOfA.getOrigin();
    float gone = 0;
    touching = false;
    for (int i = 0; i < 32; ++i) {
        there = gapBetween(a, placeOfA, b, placeOfB);
        if (i == 0 && there.width <= 0) touching = true;
        if (i == 0 && there.width < -grazing) return -1;
        const float approach = -there.toward.dot(way);
        if (approach <= 1e-6f) return -1;     // the plane between them stays between them
        if (there.width < near) return gone;
        gone += there.width / approach;
        if (gone > longest) return -1;
        placeOfA.setOrigin(start + way * gone);
    }
    return gone;
}
