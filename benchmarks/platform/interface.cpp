/*
 * Compares the interface's own drawing with a plain list of quads that is laid out by hand to show
 * the same 200 labelled elements. The class labels builds both and swaps the OpenGL draw call for
 * a counter until it is destroyed, so that the time measured is the processor's. One benchmark
 * draws an unchanged interface and also reports its draw calls; the other changes one text before
 * each drawing.
 */
#include "benchmarks/compare.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

static int calls = 0;

static void drawNothing(GLenum, GLsizei, GLenum, const void*) { ++calls; }  // what the card does is no matter here

/// 200 labelled elements, beside the bare list of quads that shows the same.
class labels {
public:
    labels() {
        setScreenSize(1280, 720);
        openWindow("benchmark", true);
        const auto hud = world().create("hud");
        hud->add<canvas>();
        for (int i = 0; i < 200; ++i) {
            const auto o = world().create("button", hud), text = world().create("label", o);
            // Counted from the middle of the screen to the middle of the element. Element 0 lies
            // at (-540, -323), which is (640 - 540, 360 - 323) = (100, 37) from the corner.
            const vector2 place{static_cast<float>(i % 10) * 120 - 540, static_cast<float>(i / 10) * 34 - 323};
            o->add<uiImage>()->rect()->setSize({110, 28});
            o->get<uiRect>()->setAnchoredPosition(place);
            last = text->add<uiText>();
            last->setText("Element " + toText(i));
            last->setFontSize(16);
            last->setWraps(false);
        }
        world().runFrame(0.02f);
        // Swapped only after a whole frame has been drawn with the real function, and the count
        // starts from zero after that.
        real_ = std::exchange(epoxy_glDrawElements, drawNothing);
        calls = 0;
        layBare();
    }

    ~labels() {
        // The pointer belongs to the whole program, so later benchmarks would draw nothing if it
        // were not put back.
        epoxy_glDrawElements = real_;
        world().clear(true);
    }

    void layBare() {
        bare.clear();
        for (int i = 0; i < 200; ++i) {
            // The same places as in the constructor, but from corner to corner: (100, 37) less
            // half of 110 by 28 gives (45, 23). Change both together, or the two sides no longer
            // show the same.
            const vector2 place{static_cast<float>(i % 10) * 120 + 45, static_cast<float>(i / 10) * 34 + 23};
            bare.addRectangle(place, place + vector2{110, 28}, color::white);
            bare.addText(font::named("sans"), 16, place + vector2{10, 8}, "Element " + toText(i), color::white);
        }
    }

    void drawBare() { bare.draw(matrix4::orthographic(0, 1280, 0, 720, -1, 1)); }

    static void drawInterface() {
        ui().beforeRendering();
        ui().drawOverScreen({1280, 720});
    }

    quadList bare;
    ref<uiText> last;

private:
    decltype(epoxy_glDrawElements) real_;
};

static void interfaceThatStandsStill(benchmark::State& state) {
    labels l;
    compare(
            state, 1.5, [] { labels::drawInterface(); }, [&] { l.drawBare(); });
    state.counters["calls"] = static_cast<double>(calls) / static_cast<double>(state.iterations()) - 1;  // one is the yardstick's
    state.counters["most calls"] = 1;
}

BENCHMARK(interfaceThatStandsStill)->UseManualTime()->Unit(benchmark::kMicrosecond);

static void interfaceOfWhichOneTextChanges(benchmark::State& state) {
    labels l;
    int count = 0;
    compare(
            state, 1,
            [&] {
                // The number rises with each run, so the text is a new one every time and the
                // change cannot be skipped.
                l.last->setText(toText(++count));
                labels::drawInterface();
            },
            [&] {
                l.layBare();
                l.drawBare();
            });
}

BENCHMARK(interfaceOfWhichOneTextChanges)->UseManualTime()->Unit(benchmark::kMicrosecond);
