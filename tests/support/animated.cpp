#include "tests/support/animated.h"
#include "platform/platform.h"

void puppeteer::rootMotion(const rootMotionInfo& m) {
    moved += m.deltaPosition;
    if (movesObject) object().transform.setPose(m.rootPosition, m.rootRotation);
}

void puppeteer::ikPass() {
    const auto a = object().get<animator>();
    if (handWeight > 0) a->setIkGoal(ikGoal::rightHand, handPlace, rotation::identity, handWeight);
    if (kneeWeight > 0) a->setIkHint(ikHint::leftKnee, kneePlace, kneeWeight);
    if (lookWeight > 0) a->setLookAtPosition(lookPlace), a->setLookAtWeight(lookWeight, 0.3f, 1, 0, 0.5f);
}

void stateNote::entered(ref<animator> a, int) { a->object().send("tell", "+" + text); }

void stateNote::exited(ref<animator> a, int) { a->object().send("tell", "-" + text); }
