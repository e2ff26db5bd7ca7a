#include "platform/animation/animationClip.h"
#include "platform/animation/animator.h"
#include "platform/animation/inside/bakedClip.h"
#include "platform/animation/inside/poseText.h"
#include "platform/animation/inside/stateMachine.h"
#include "platform/scene/dataReader.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"

class clips : public testScene {
protected:
    /// The build of the template, every length times `size`.
    static const bodySkeleton& figure(float size = 1) {
        std::array<vector3, bodyBoneCount> offsets;
        std::array<bool, bodyBoneCount> has;
        has.fill(true);
        const auto t = templateNamed("figure");
        const auto visit = [&](auto&& self, const transform& from) -> void {
            for (int b = 0; b < bodyBoneCount; ++b)
                if (from.object().name == boneNames[b]) offsets[b] = from.localPosition() * size;
            for (const transform* c : from.children()) self(self, *c);
        };
        visit(visit, t->transform);
        return sharedSkeleton(offsets, has);
    }

    static bodyPose at(const animationClip& c, const bakedClip& b, float time) {
        const blendedClip one{&c, &b, 1, 1, time, 0};
        bodyPose p;
        blendClips(&one, 1, p);
        return p;
    }
};

TEST_F(clips, namesInPosesMeanOneSideOrBoth) {
    const auto numbers = [](const std::string& text) {
        std::string fault, all;
        for (auto [n, v] : readPose(text, fault)) all += std::to_string(n / 3) + "." + std::to_string(n % 3) + "=" + toText(v) + " ";
        return all + fault;
    };
    const auto at = [](bodyBone b) { return std::to_string(boneIndex(b)); };
    EXPECT_EQ(numbers("leftArm 10 20"), at(bodyBone::leftUpperArm) + ".0=10 " + at(bodyBone::leftLowerArm) + ".0=20 ");
    EXPECT_EQ(numbers(" head 1 2 "), at(bodyBone::head) + ".0=1 " + at(bodyBone::head) + ".1=2 ");
    EXPECT_EQ(numbers("footAt 0.1"), std::to_string(rightFootAt) + ".0=0.1 " + std::to_string(leftFootAt) + ".0=-0.1 ");
    EXPECT_EQ(numbers("leftElbw 3"), "a pose has no 'leftElbw'");
    EXPECT_EQ(numbers("lefHand 3"), "a pose has no 'lefHand', did you mean leftHand?");
}

/// Whoever writes a clip with steps can trust them: while a foot carries the body, it stays where it is.
TEST_F(clips, feetDoNotSlide) {
    int checked = 0;
    for (const std::string& file : filesIn(dataFolder() + "/animations")) {
        const auto clip = assetNamed<animationClip>(file.substr(0, file.find('.')));
        if (!clip->steps || clip->steps->turn != 0 || clip->steps->turnBesides != 0) continue;
        ++checked;
        const bodySkeleton& body = figure();
        const bakedClip baked(*clip, body, false);
        const int count = 200;
        float most = 0;
        for (const bodyBone foot : {bodyBone::leftToes, bodyBone::rightToes}) {
            const float begin = foot == bodyBone::leftToes ? 0 : 0.5f, ground = clip->steps->ground;
            vector3 first;
            const float from = clip->steps->speed.z < 0 ? 0.1f : 0.25f;  // while it stands flat or on its toes, not on its heel
            for (int i = 0; i <= count; ++i) {
                const float t = begin + ground * (from + 0.65f * static_cast<float>(i) / count);
                const float rounds = std::floor(t);
                const vector3 place = baked.rootPoseAt(t - rounds).position + baked.rootPoseAt(1).position * rounds
                        + bonePoseOf(at(*clip, baked, t), body, boneIndex(foot)).position;
                if (i == 0) first = place;
                most = std::max(most, distance(place, first));
                EXPECT_LT(std::fabs(place.y - 0.02f), 0.015f) << file << " at " << t;
            }
        }
        EXPECT_LT(most, 0.015f) << file;
    }
    EXPECT_GT(checked, 2);
}

TEST_F(clips, fitBodiesOfAnySize) {
    const auto clip = assetNamed<animationClip>("walk");
    const bodySkeleton &tall = figure(), &small = figure(0.6f);
    EXPECT_NEAR(small.hipsHeight, tall.hipsHeight * 0.6f, 0.01f);
    const bakedClip a(*clip, tall, false), b(*clip, small, false);
    EXPECT_NEAR(b.rootPoseAt(1).position.z, a.rootPoseAt(1).position.z * 0.6f, 0.01f);
    EXPECT_NEAR(bonePoseOf(at(*clip, b, 0.2f), small, boneIndex(bodyBone::leftToes)).position.y, 0.012f, 0.01f);
}

TEST_F(clips, mirrorImageIsTheOtherSide) {
    const auto clip = assetNamed<animationClip>("walk");
    const bodySkeleton& body = figure();
    const bakedClip a(*clip, body, false), b(*clip, body, true);
    for (const auto& [left, right] : {std::pair(bodyBone::leftHand, bodyBone::rightHand), {bodyBone::rightToes, bodyBone::leftToes},
                 {bodyBone::head, bodyBone::head}}) {
        const vector3 p = bonePoseOf(at(*clip, a, 0.3f), body, boneIndex(left)).position,
                      q = bonePoseOf(at(*clip, b, 0.3f), body, boneIndex(right)).position;
        EXPECT_LT(distance(p, {-q.x, q.y, q.z}), 0.001f);
    }
}

TEST_F(clips, numbersBeyondReasonDoNoHarm) {
    animationClip c, other;
    c.length.change(1e30f);
    c.keys = {{0, "spine 1e30 1e30 1e30, bodyAt 1e38 1e38 0"}, {0.5f, "spine -1e38"}};
    c.base = &other, other.base = &c;
    c.steps = std::make_shared<animationClip::stepping>();
    c.steps->ground = 0;
    const bakedClip baked(c, figure(), false);
    for (auto& f : baked.frames) {
        ASSERT_TRUE(isFinite(f.hipsPosition));
        for (int b = 0; b < bodyBoneCount; ++b) ASSERT_TRUE(isFinite(f.localRotation(b)));
    }
}

TEST_F(clips, examplesOfTheDocsAreWithoutFault) {
    const std::string text = *readFile("docs/animations.md"), mark = "```json\n// ", folder = persistentFolder() + "/docs/";
    for (const auto& clip : filesIn(dataFolder() + "/animations"))
        copyFile(dataFolder() + "/animations/" + clip, folder + "animations/" + clip);
    int files = 0;
    for (std::size_t at = text.find(mark); at != text.npos; at = text.find(mark, at + 1), ++files) {
        const auto name = at + mark.size(), end = text.find('\n', name);
        writeFileSafely(folder + text.substr(name, end - name), text.substr(end, text.find("```", end) - end));
    }
    EXPECT_EQ(files, 10);
    setDataFolder(folder);  // what cannot be read there is logged, and fails the test
    std::string fault;
    for (auto& k : assetNamed<animationClip>("wave")->keys) readPose(k.pose, fault);
    EXPECT_EQ(fault, "");
    const auto guard = assetNamed<animatorController>("guard");
    ASSERT_EQ(guard->machine().layers.size(), 1u);  // what its folder adds stands in the same layer
    EXPECT_EQ(guard->machine().layers[0].states.back().id, animatorId("Greet"));
}
