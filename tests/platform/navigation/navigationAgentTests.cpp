#include "platform/navigation/navigationAgent.h"
#include "platform/navigation/navigationLink.h"
#include "platform/navigation/navigationObstacle.h"
#include "platform/storage/files.h"
#include "tests/platform/physics/physicsScene.h"
#include <DetourNavMesh.h>
#include <cstring>

class navigation : public physicsScene {
protected:
    ref<navigationAgent> agent(vector3 at, bool walks = true) {
        const auto o = world().create("walker");
        o->transform.setPosition(at);
        const auto a = o->add<navigationAgent>();
        a->updatePosition = walks;
        return a;
    }

    /// Splits the floor along x = 0, with a gap of 4 m at z = 20, or at -20.
    void splitFloor(float side = 1) {
        floor();
        box("wall", {0, 1, side * -16}, {1, 2, 68});
        box("wall", {0, 1, side * 36}, {1, 2, 28});
    }

    /// Two grounds with 10 m of nothing between them, and a jump from x = 9 to 21.
    void splitByGap() {
        box("near", {0, -0.5f, 0}, {20, 1, 20});
        box("far", {30, -0.5f, 0}, {20, 1, 20});
        const auto jump = world().create("jump"), landing = world().create("landing");
        jump->transform.setPosition({9, 0, 0});
        landing->transform.setPosition({21, 0, 0});
        jump->add<navigationLink>()->end = &landing->transform;
    }
};

TEST_F(navigation, aPathLeadsRoundWallsAndKeepsItsDistance) {
    splitFloor();
    navigationPath path;
    ASSERT_TRUE(findPath({-10, 0, 0}, {10, 0, 0}, path));
    EXPECT_EQ(path.status, pathStatus::complete);
    EXPECT_NEAR(distance(path.corners.front(), {-10, 0, 0}), 0, 0.15f);
    EXPECT_NEAR(distance(path.corners.back(), {10, 0, 0}), 0, 0.15f);
    EXPECT_GT(path.corners.size(), 2u);
    EXPECT_NEAR(path.length(), 2 * std::hypot(10, 18.4f), 1.5f);
    for (std::size_t i = 1; i < path.corners.size(); ++i)
        EXPECT_FALSE(castSphere(path.corners[i - 1] + vector3::up, 0.3f, path.corners[i] - path.corners[i - 1], *std::make_unique<rayHit>(),
                distance(path.corners[i - 1], path.corners[i])));
}

TEST_F(navigation, tellsCompletePartialAndNoPathApart) {
    floor();
    box("islandUnreached", {0, 1.5f, 0}, {6, 3, 6});  // too high to step onto
    navigationPath path;
    EXPECT_TRUE(findPath({20, 0, 0}, {0, 3, 0}, path));
    EXPECT_EQ(path.status, pathStatus::partial);
    EXPECT_NEAR(distance(path.corners.back(), {}), 3.6f, 0.5f) << "as near as one can get";
    EXPECT_FALSE(findPath({20, 0, 0}, {200, 0, 0}, path));
    EXPECT_EQ(path.status, pathStatus::invalid);
    EXPECT_TRUE(path.corners.empty());
    EXPECT_FALSE(findPath({20, 0, 0}, {NAN, 0, 0}, path));
    vector3 found;
    EXPECT_TRUE(findNearestWalkable({52, 0, 0}, 4, found));
    EXPECT_NEAR(found.x, 49.5f, 0.5f);
    EXPECT_FALSE(findNearestWalkable({60, 0, 0}, 4, found));
}

TEST_F(navigation, rampsAndStairsLeadUpSteepSlopesDoNot) {
    floor();
    box("high", {10, 1.9f, 0}, {8, 0.2f, 8});
    for (int i = 0; i < 10; ++i) box("stair", {6.2f - 0.4f * i, 1 - 0.1f * i, 0}, {0.4f, 2 - 0.2f * i, 3});
    navigationPath path;
    ASSERT_TRUE(findPath({-5, 0, 0}, {10, 2, 0}, path));
    EXPECT_EQ(path.status, pathStatus::complete);
    const auto wall = box("steep", {-20, 0, 0}, {10, 0.2f, 10});
    wall->object().transform.setEulerAngles({0, 0, 60});
    frames(20);
    findPath({-5, 0, 0}, {-18.5f, 2.6f, 0}, path);
    EXPECT_NE(path.status, pathStatus::complete);
}

TEST_F(navigation, anAgentWalksToItsDestinationAndStops) {
    splitFloor();
    const auto a = agent({-10, 0, 0});
    EXPECT_EQ(a->velocity(), vector3::zero);
    EXPECT_FALSE(a->hasPath());
    ASSERT_TRUE(a->setDestination({10, 0, 0}));
    EXPECT_TRUE(a->hasPath()) << "within the call";
    EXPECT_NEAR(a->remainingDistance(), 42, 1.5f);
    EXPECT_GT(length(a->desiredVelocity()), 3);
    float fastest = 0;
    for (int i = 0; i < 700; ++i) {
        frames(1);
        fastest = std::max(fastest, length(a->velocity()));
        ASSERT_FALSE(isSphereOccupied(placeOf(*a) + vector3::up, 0.3f)) << "it ran into a wall";
    }
    EXPECT_NEAR(fastest, a->speed, 0.05f);
    EXPECT_NEAR(distance(placeOf(*a), {10, 0, 0}), 0, 0.25f);
    EXPECT_EQ(a->desiredVelocity(), vector3::zero);
    EXPECT_NEAR(length(a->velocity()), 0, 0.01f);
    ASSERT_TRUE(a->setDestination({10, 0, 10}));
    a->setStopped(true);
    seconds(1);
    EXPECT_NEAR(distance(placeOf(*a), {10, 0, 0}), 0, 0.5f);
    a->setStopped(false);
    seconds(5);
    EXPECT_NEAR(distance(placeOf(*a), {10, 0, 10}), 0, 0.25f);
}

TEST_F(navigation, whoWalksByItselfStandsOnTheGroundAtAnyHeight) {
    floor();
    box("low", {0, -0.5f, 30}, {100, 1.07f, 30});  // its top at 0.035
    box("high", {0, 1.33f, 0}, {8, 0.1f, 8});      // at 1.38
    const auto ramp = box("ramp", {-7, 0.64f, 0}, {6.3f, 0.1f, 3});
    ramp->object().transform.setEulerAngles({0, 0, 13});
    for (const auto& [from, to] : {std::pair<vector3, vector3>{{-15, 0, 1}, {3, 1.38f, 0}}, {{-15, 0, 10}, {-15, 0.035f, 25}}}) {
        const auto a = agent(from);
        ASSERT_TRUE(a->setDestination(to));
        for (int i = 0; i < 400; ++i) {
            frames(1);
            rayHit ground;
            ASSERT_TRUE(castRay(placeOf(*a) + vector3::up, vector3::down, ground));
            ASSERT_NEAR(placeOf(*a).y, ground.point.y, 0.07f) << "frame " << i;
        }
        EXPECT_NEAR(distance(placeOf(*a), to), 0, 0.25f);
        EXPECT_NEAR(placeOf(*a).y, to.y, 0.005f);
    }
}

TEST_F(navigation, anAdvisorMovesNothingAndPlansFromWhereItIsPut) {
    splitFloor();
    const auto a = agent({-10, 0, 0}, false);
    ASSERT_TRUE(a->setDestination({10, 0, 0}));
    seconds(1);
    EXPECT_EQ(placeOf(*a), (vector3{-10, 0, 0}));
    EXPECT_GT(a->desiredVelocity().z, 2) << "toward the gap";
    a->object().transform.setPosition({9, 0, -20});
    EXPECT_GT(a->desiredVelocity().z, 3);
    EXPECT_NEAR(a->remainingDistance(), 20, 0.5f);
    for (int i = 0; i < 400; ++i) {  // a character that follows the advice
        a->object().transform.move(a->desiredVelocity() * step);
        frames(1);
    }
    EXPECT_NEAR(distance(placeOf(*a), {10, 0, 0}), 0, 0.3f);
    a->setEnabled(false);
    EXPECT_FALSE(a->setDestination({}));
    EXPECT_EQ(a->desiredVelocity(), vector3::zero);
    EXPECT_EQ(a->remainingDistance(), 0);
}

/// A body may come nearer to a wall than its agent would.
TEST_F(navigation, whoHugsACornerGetsRoundIt) {
    floor();
    box("wall", {0, 1.5f, 9}, {4, 3, 0.3f});
    const auto a = agent({2.5f, 0, 7}, false);
    ASSERT_TRUE(a->setDestination({0, 0, 10}));
    for (int i = 0; i < 100; ++i) {
        vector3 to = placeOf(*a) + a->desiredVelocity() * step;
        if (to.z < 9.3f) to.x = std::min(to.x, 2.52f);
        a->object().transform.setPosition(to);
        frames(1);
    }
    EXPECT_LT(a->remainingDistance(), 0.3f);
}

TEST_F(navigation, linksLeadOverGapsAndAreAlwaysCompleted) {
    splitByGap();
    const auto walker = agent({0, 0, 0}), advisor = agent({0, 0, 3}, false);
    ASSERT_TRUE(walker->setDestination({30, 0, 0}));
    EXPECT_EQ(walker->status(), pathStatus::complete);
    ASSERT_TRUE(advisor->setDestination({30, 0, 0}));
    bool crossed = false;
    for (int i = 0; i < 800; ++i) {
        frames(1);
        crossed = crossed || walker->isOnLink();
        if (!advisor->isOnLink()) advisor->object().transform.move(advisor->desiredVelocity() * step);
        else advisor->object().transform.setPosition(moveToward(placeOf(*advisor), advisor->linkEnd(), 0.2f));  // nobody calls completeLink
    }
    EXPECT_TRUE(crossed);
    EXPECT_FALSE(walker->isOnLink() || advisor->isOnLink());
    EXPECT_NEAR(distance(placeOf(*walker), {30, 0, 0}), 0, 1.2f);
    EXPECT_NEAR(distance(placeOf(*advisor), {30, 0, 0}), 0, 1.2f);
}

TEST_F(navigation, whoIsTakenFromALinkPlansAnew) {
    for (const bool walks : {true, false})
        atAllRates([&] {
            splitByGap();
            const auto a = agent({0, 0, 0}, walks);
            const auto goOn = [&](float time, bool untilOnLink) {
                for (int i = 0, all = roundToInt(time / frameTime()); i < all && !(untilOnLink && a->isOnLink()); ++i) {
                    if (!walks)
                        a->object().transform.move((a->isOnLink() ? normalized(a->linkEnd() - placeOf(*a)) * a->speed
                                                                  : a->desiredVelocity())
                                * frameTime());
                    frames(1);
                }
            };
            a->setDestination({30, 0, 0});
            frames(1);
            goOn(10, true);
            goOn(1, false);
            ASSERT_TRUE(a->isOnLink());
            a->object().transform.setPosition({5, 0, -9});
            frames(1);
            EXPECT_FALSE(a->isOnLink());
            EXPECT_LT(distance(placeOf(*a), {5, 0, -9}), 0.3f);
            EXPECT_GT(a->desiredVelocity().z, 2) << "back to where the jump begins";
            goOn(13, false);
            EXPECT_LT(distance(placeOf(*a), {30, 0, 0}), 0.3f);
        });
}

TEST_F(navigation, whoSurvivesTheLoadingOfASceneForgetsItsPath) {
    splitFloor();
    const auto a = agent({-10, 0, 0});
    world().keepAcrossScenes(&a->object());
    a->setDestination({10, 0, 0});
    seconds(0.2f);
    world().clear();
    splitFloor(-1);
    seconds(4);
    EXPECT_LT(distance(placeOf(*a), {-10, 0, 0}), 1) << "it ran toward the old gap";
    a->setDestination({10, 0, 0});
    seconds(14);
    EXPECT_NEAR(distance(placeOf(*a), {10, 0, 0}), 0, 0.25f);
}

TEST_F(navigation, aGateOpensWhateverMovesElsewhere) {
    floor();
    const auto gate = box("gate", {40, 1, 0}, {1, 2, 100}), fan = box("fan", {-45, 1, -45}), other = box("fan", {-32, 1, -45});
    navigationPath path;
    findPath({30, 0, 0}, {48, 0, 0}, path);
    EXPECT_EQ(path.status, pathStatus::partial);
    gate->object().transform.setPosition({40, -20, 0});
    for (int i = 0; i < 200 && path.status != pathStatus::complete; ++i) {
        for (const auto& f : {fan, other}) f->object().transform.setPosition({placeOf(*f).x, 1, -45 + 1.5f * std::sin(i * 0.2f)});
        frames(1);
        findPath({30, 0, 0}, {48, 0, 0}, path);
    }
    EXPECT_EQ(path.status, pathStatus::complete);
}

TEST_F(navigation, pathsFollowWhatMoves) {
    splitFloor();
    navigationPath path;
    ASSERT_TRUE(findPath({-10, 0, 20}, {10, 0, 20}, path));
    EXPECT_NEAR(path.length(), 20, 0.2f);
    const auto gate = box("gate", {0, 1, 20}, {1, 2, 4});
    const auto a = agent({-10, 0, 20});
    a->setDestination({10, 0, 20});
    frames(30);
    findPath({-10, 0, 20}, {10, 0, 20}, path);
    EXPECT_EQ(path.status, pathStatus::partial);
    EXPECT_EQ(a->status(), pathStatus::partial) << "also of those on their way";
    gate->object().transform.setPosition({0, 10, 20});
    seconds(12);
    EXPECT_NEAR(distance(placeOf(*a), {10, 0, 20}), 0, 0.25f);

    const auto car = box("car", {0, 1, 20}, {1, 2, 4});
    free(car)->setKinematic(true);
    frames(30);
    findPath({-10, 0, 20}, {10, 0, 20}, path);
    EXPECT_EQ(path.status, pathStatus::complete) << "bodies are not in the mesh";
    const auto mark = car->object().add<navigationObstacle>();
    frames(30);
    findPath({-10, 0, 20}, {10, 0, 20}, path);
    EXPECT_EQ(path.status, pathStatus::partial);
    mark->setEnabled(false);
    frames(30);
    findPath({-10, 0, 20}, {10, 0, 20}, path);
    EXPECT_EQ(path.status, pathStatus::complete);
}

TEST_F(navigation, agentsPassEachOther) {
    floor();
    const auto a = agent({-6, 0, 0}), b = agent({6, 0, 0.05f});
    b->priority = 10;
    a->setDestination({6, 0, 0});
    b->setDestination({-6, 0, 0});
    float nearest = 100, aside = 0;
    for (int i = 0; i < 300; ++i) {
        frames(1);
        nearest = std::min(nearest, distance(placeOf(*a), placeOf(*b)));
        aside = std::max(aside, std::fabs(placeOf(*b).z - 0.05f));
    }
    EXPECT_GT(nearest, 0.9f);
    EXPECT_LT(aside, 0.1f) << "the more important one need not give way";
    EXPECT_NEAR(distance(placeOf(*a), {6, 0, 0}), 0, 0.3f);
}

TEST_F(navigation, evenTheImportantGoRoundWhoStands) {
    floor();
    const auto a = agent({0, 0, 0}), b = agent({0, 0, 5});
    a->priority = 10;
    a->setDestination({0, 0, 10});
    float nearest = 100;
    for (int i = 0; i < 250; ++i) {
        frames(1);
        nearest = std::min(nearest, distance(placeOf(*a), placeOf(*b)));
    }
    EXPECT_GT(nearest, 0.8f);
    EXPECT_NEAR(distance(placeOf(*a), {0, 0, 10}), 0, 0.3f);
}

TEST_F(navigation, whoWasPressedIntoAnotherOneLeavesIt) {
    floor();
    const auto a = agent({0, 0, 0}), b = agent({0.1f, 0, 0});
    a->setDestination({0, 0, 30});
    b->setDestination({0.1f, 0, 30});
    seconds(2);
    EXPECT_GT(distance(placeOf(*a), placeOf(*b)), 0.8f);
}

TEST_F(navigation, aKnownSceneIsReadFromTheDiskAndDamageIsNoticed) {
    const std::string everybodys = persistentFolder();
    setPersistentFolder(everybodys + "/ways");
    const std::string cache = persistentFolder() + "/ways.cache";
    deleteFile(cache);
    const auto lengthOfPath = [this] {
        splitFloor();
        navigationPath path;
        findPath({-10, 0, 0}, {10, 0, 0}, path);
        world().clear(true);
        return path.length();
    };
    const float first = lengthOfPath();
    EXPECT_GT(first, 40);
    const auto written = readFile(cache);
    ASSERT_TRUE(written);
    EXPECT_EQ(lengthOfPath(), first);
    EXPECT_EQ(readFile(cache), written);
    std::string damaged = *written;
    for (std::size_t i = 100; i < damaged.size(); i += 997) damaged[i] ^= 0x55;
    writeFileSafely(cache, damaged);
    setPersistentFolder(persistentFolder() + "/.");  // as if the game had been started again
    EXPECT_EQ(lengthOfPath(), first);

    // Their sums are right, but each tile claims more than it holds, or names what is not there.
    const auto polygons = [](dtMeshHeader& h) { return reinterpret_cast<dtPoly*>(reinterpret_cast<float*>(&h + 1) + h.vertCount * 3); };
    const auto details = [&](dtMeshHeader& h) {
        return reinterpret_cast<dtPolyDetail*>(reinterpret_cast<dtLink*>(polygons(h) + h.polyCount) + h.maxLinkCount);
    };
    const std::function<void(dtMeshHeader&)> forgers[] = {
            [](dtMeshHeader& h) { h.vertCount = 1 << 24; },
            [](dtMeshHeader& h) { --h.version; },  // of an older program
            [](dtMeshHeader& h) { ++h.x; },
            [](dtMeshHeader& h) { reinterpret_cast<float*>(&h + 1)[0] = NAN; },
            [&](dtMeshHeader& h) { polygons(h)->verts[0] = 0x7fff; },
            [&](dtMeshHeader& h) { polygons(h)->neis[0] = 0x7fff; },
            [&](dtMeshHeader& h) { polygons(h)->vertCount = 200; },
            [&](dtMeshHeader& h) { polygons(h)->setType(DT_POLYTYPE_OFFMESH_CONNECTION); },
            [&](dtMeshHeader& h) { details(h)->triBase = 1 << 30; },
            [&](dtMeshHeader& h) {
                auto* const triangles = reinterpret_cast<float*>(details(h) + h.detailMeshCount) + h.detailVertCount * 3;
                reinterpret_cast<dtBVNode*>(triangles + h.detailTriCount)->i = INT_MIN;
            },
    };
    for (const auto& forge : forgers) {
        SCOPED_TRACE(&forge - forgers);
        std::string forged = *written;
        for (std::size_t at = 5; at < forged.size();) {
            std::uint64_t head[3], sum = 14695981039346656037u;
            std::memcpy(head, &forged[at], sizeof head);
            std::string tile = forged.substr(at + sizeof head, head[2]);
            if (!tile.empty()) forge(*reinterpret_cast<dtMeshHeader*>(tile.data()));
            for (const char c : tile) sum = (sum ^ static_cast<unsigned char>(c)) * 1099511628211u;
            std::memcpy(&forged[at + 8], &sum, sizeof sum);
            forged.replace(at + sizeof head, head[2], tile);
            at += sizeof head + head[2];
        }
        writeFileSafely(cache, forged);
        setPersistentFolder(persistentFolder() + "/.");
        EXPECT_EQ(lengthOfPath(), first);
        EXPECT_TRUE(readFile(cache) != forged) << "made anew";
    }
    setPersistentFolder(everybodys);
}
