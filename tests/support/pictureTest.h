#pragma once
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "tests/support/testScene.h"

/// Small pictures, compared by what matters: something is there, in the right place and colour.
class pictureTest : public testScene {
protected:
    explicit pictureTest(int width = 320, int height = 180) {
        setScreenSize(width, height);
        EXPECT_TRUE(openWindow("test", true));
        setDrawing(true);
    }

    /// The mean colour around a place, from 0 to 1 from the bottom left.
    static color at(const image& i, float x, float y) {
        color sum{0, 0, 0, 0};
        const int left = toInt(x * i.width), top = toInt((1 - y) * i.height);
        for (int dy = -1; dy <= 1; ++dy)
            for (int dx = -1; dx <= 1; ++dx) {
                const auto* p = i.at(clamp(left + dx, 0, i.width - 1), clamp(top + dy, 0, i.height - 1));
                sum = sum + color{p[0] / 255.f, p[1] / 255.f, p[2] / 255.f, 1} * (1 / 9.f);
            }
        return sum;
    }

    static color at(float x, float y) { return at(screenshot(), x, y); }

    void TearDown() override {  // PICTURES=folder keeps them for a look
        if (const char* to = std::getenv("PICTURES"))
            saveScreenshot(std::string(to) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png");
        setDrawing(false);  // the tests behind it would draw all their frames
        testScene::TearDown();
    }
};
