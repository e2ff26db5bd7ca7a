#include "tests/support/allocations.h"
#include "tests/support/puppet.h"
#include "tests/support/testScene.h"
#include <random>

/// Whatever happens to trees, poses are those that the parents' local ones make, and who watches hears once of each move
/// since a pose was read. The naive twin of an object knows both without any of the scene's short cuts.
class transforms : public testScene {
protected:
    static constexpr int watcher = 6;

    struct twin {
        transform* own;
        twin* parent = nullptr;
        bool follows = true, isFresh = false, isWatched = false;

        twin* above() const { return follows ? parent : nullptr; }

        bool isBelow(const twin* other) const { return this == other || (parent && parent->isBelow(other)); }

        bool isMovedBy(const twin* other) const { return this == other || (above() && above()->isMovedBy(other)); }
    };

    std::vector<std::unique_ptr<twin>> all;
    std::vector<const transform*> told;
    std::mt19937 random;

    int any(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    twin* anybody() { return all[any(static_cast<int>(all.size()))].get(); }

    vector3 anywhere() { return vector3(any(200), any(200), any(200)) / 10.f - vector3::one * 10; }

    rotation anyTurn() { return rotation::fromEuler(anywhere() * 20); }

    twin* meet(const ref<sceneObject>& o, twin* parent) {
        all.push_back(std::make_unique<twin>(&o->transform, parent));
        return all.back().get();
    }

    void meetCopy(const ref<sceneObject>& o, const twin* original, twin* parent) {
        twin* t = meet(o, parent);
        t->follows = original->follows;
        for (int i = 0; i < t->own->childCount(); ++i) meetCopy(&t->own->child(i)->object(), of(original->own->children()[i]), t);
    }

    twin* of(const transform* t) {
        return std::ranges::find(all, t, [](const auto& x) { return x->own; })->get();
    }

    static void read(twin* t) {
        for (; t; t = t->above()) t->isFresh = true;
    }

    void spoil(const twin* top) {
        if (!top->isFresh) return;
        for (const auto& t : all)
            if (t->isFresh && t->isMovedBy(top)) {
                t->isFresh = false;
                if (t->isWatched) told.push_back(t->own);
            }
    }

    void expectPose(twin* t) {
        vector3 axes[] = {vector3::right, vector3::up, vector3::forward}, place;
        rotation turn;
        for (const twin* up = t; up; up = up->above()) {
            const transform& at = *up->own;
            const auto out = [&](vector3 v) {
                return at.localRotation() * vector3{v.x * at.localScale().x, v.y * at.localScale().y, v.z * at.localScale().z};
            };
            for (vector3& a : axes) a = out(a);
            place = out(place) + at.localPosition();
            turn = at.localRotation() * turn;
        }
        read(t);
        const transform::worldPose& w = t->own->pose();
        const auto expectNear = [](vector3 a, vector3 b) { EXPECT_LT(distance(a, b), 1e-3f * (1 + length(b))); };
        expectNear(w.position, place);
        expectNear(w.xAxis, axes[0]);
        expectNear(w.yAxis, axes[1]);
        expectNear(w.zAxis, axes[2]);
        for (const vector3 v : {vector3::right, vector3::up}) expectNear(w.orientation * v, turn * v);
    }

    void expectTold() {
        std::vector<const transform*> heard;
        for (const auto& t : world().takeMovedTransforms(watcher))
            if (t) heard.push_back(t.get());
        EXPECT_THAT(heard, testing::UnorderedElementsAreArray(told));
        told.clear();
    }

    void change(twin* t) {
        twin* const other = any(6) ? anybody() : nullptr;
        transform* const to = other ? other->own : nullptr;
        switch (any(9)) {
        case 0:
        case 1:
            if (all.size() < 100) meet(world().create("new", to ? &to->object() : nullptr), other);
            break;
        case 2:
        case 3: {
            if (t->parent == other || (other && other->isBelow(t))) break;
            const bool keeps = any(2);
            read(t);
            t->own->setParent(to, keeps);
            t->parent = other;
            if (keeps) read(t->above());
            spoil(t);
            break;
        }
        case 4: {
            const bool state = any(3);
            t->own->setFollowsParent(state);
            if (std::exchange(t->follows, state) != state) spoil(t);
            break;
        }
        case 5:
            if (all.size() < 100) meetCopy(world().copy(&t->own->object(), to ? &to->object() : nullptr), t, other);
            break;
        case 6: {
            const auto isGone = [t](const auto& x) { return x->isBelow(t); };
            if (std::ranges::count_if(all, isGone) > 20) break;
            world().destroyNow(&t->own->object());
            std::erase_if(told, [&](const transform* x) { return of(x)->isBelow(t); });
            std::vector<std::unique_ptr<twin>> gone;  // the others still ask them for their parents
            for (auto& x : all)
                if (x->isBelow(t)) gone.push_back(nullptr);
            const auto rest = std::stable_partition(all.begin(), all.end(), [&](const auto& x) { return !isGone(x); });
            std::move(rest, all.end(), gone.begin());
            all.erase(rest, all.end());
            if (all.empty()) meet(world().create("new"), nullptr);
            break;
        }
        case 7:
            t->own->addWatcher(watcher);
            t->isWatched = t->isFresh = true;
            spoil(t);
            break;
        case 8:
            if (any(2)) t->own->removeWatcher(watcher), t->isWatched = false;
            else frames(1);  // the memory of who was destroyed is used again
        }
    }

    void move(twin* t) {
        if (any(2)) t->own->setLocalPose(anywhere(), anyTurn());
        else read(t->above()), t->own->setPosition(anywhere());
        spoil(t);
    }
};

TEST_F(transforms, standWhereTheirParentsPutThemAndTellOfEachMoveOnce) {
    for (unsigned seed = 0; seed < 15 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        for (int i = 0; i < 40; ++i) {
            twin* const parent = i ? anybody() : nullptr;
            meet(world().create("first", parent ? &parent->own->object() : nullptr), parent);
        }
        for (int round = 0; round < 60 && !HasFailure(); ++round) {
            for (int i = any(3); i--;) change(anybody());
            for (int i = any(12); i--;) {  // often enough for trees to be settled
                for (const auto& t : all)
                    if (any(8)) expectPose(t.get());
                move(any(2) ? all[0].get() : anybody());
                if (any(2)) expectTold();
            }
        }
        all.clear();
        told.clear();
        world().clear(true);
        world().takeMovedTransforms(watcher);
    }
}

TEST_F(transforms, ofCopiesThatLookedWhereTheyAreFollowTheirNewParent) {
    const auto parent = world().create("parent"), original = world().create("original");
    parent->transform.setPosition({5, 0, 0});
    original->transform.setPosition({0, 2, 0});
    original->add<puppet>();
    const auto copy = world().copy(original, parent);
    EXPECT_EQ(copy->get<puppet>()->copiedAt, vector3(0, 2, 0));
    EXPECT_EQ(copy->transform.position(), vector3(5, 2, 0));
}

TEST_F(transforms, ofALargeTreeAreNotPutInOrderForTheSakeOfFew) {
    const auto top = world().create("top");
    for (int i = 0; i < 20; ++i) {
        const auto group = world().create("group", top);
        for (int leaf = 0; leaf < 100; ++leaf) world().create("leaf", group);
    }
    const auto cycle = [&] {
        transform& changed = *top->transform.child(0)->child(0);
        changed.setFollowsParent(false);
        changed.setFollowsParent(true);
        top->transform.move(vector3::up);
        for (const transform* group : top->transform.children()) group->position();
    };
    for (int i = 0; i < 20; ++i) cycle();
    const long before = allocations();
    for (int i = 0; i < 50; ++i) cycle();
    EXPECT_EQ(allocations(), before);
}
