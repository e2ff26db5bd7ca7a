#include "platform/graphics/inside/pictureLayer.h"
#include "platform/graphics/inside/quadList.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "tests/support/testScene.h"

/// Small pictures, compared by what matters: something is there, in the right place and colour.
class pictureTests : public testScene {
protected:
    pictureTests() {
        setScreenSize(320, 180);
        EXPECT_TRUE(openWindow("test", true));
    }
    /// The mean colour around a place, from 0 to 1 from the bottom left.
    color at(float x, float y) {
        const image i = screenPicture();
        color sum{0, 0, 0, 0};
        const int left = toInt(x * i.width), top = toInt((1 - y) * i.height);
        for (int dy = -1; dy <= 1; ++dy) for (int dx = -1; dx <= 1; ++dx) {
            const auto* p = i.at(clamp(left + dx, 0, i.width - 1), clamp(top + dy, 0, i.height - 1));
            sum = sum + color{p[0] / 255.f, p[1] / 255.f, p[2] / 255.f, 1} * (1 / 9.f);
        }
        return sum;
    }
    void save(const char* name) { if (const char* to = std::getenv("PICTURES")) savePicture(std::string(to) + "/" + name + ".png"); }
};
#define EXPECT_COLOR(is, wanted, within) EXPECT_LT(std::max({std::fabs(is.r - wanted.r), std::fabs(is.g - wanted.g), std::fabs(is.b - wanted.b)}), within) << is.r << " " << is.g << " " << is.b

TEST_F(pictureTests, flatQuadsAndLettersStandWhereTheyArePut) {
    static quadList list;
    static struct : pictureLayer {
        void overScreen(vector2 size) override { list.draw(matrix4::orthographic(0, size.x, 0, size.y, -1, 1)); }
    } layer;
    addToPicture(layer);
    list.rectangle({0, 0}, {160, 90}, color::red);
    list.setClip({200, 0}, {220, 180});
    list.rectangle({160, 0}, {320, 90}, color::blue);
    list.noClip();
    list.text(font::named("sans", true), 40, {170, 110}, "MWM", color::white);
    frames(1);
    save("quads");
    EXPECT_COLOR(at(0.25f, 0.25f), color::red, 0.02f);
    EXPECT_COLOR(at(0.65f, 0.25f), color::blue, 0.02f);
    EXPECT_COLOR(at(0.9f, 0.25f), color::black, 0.02f);
    EXPECT_GT(at(0.55f, 0.65f).r + at(0.62f, 0.65f).r + at(0.6f, 0.7f).r, 0.3f);
    EXPECT_COLOR(at(0.6f, 0.95f), color::black, 0.02f);
}
