/*
 * Before each drawing, fits its own rectangle over the first visible label, or shrinks it to
 * nothing when there is none.
 */
#include "input/touch/tapOnLabel.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

void tapOnLabel::beforeDrawing() {
    const auto rect = object().get<uiRect>();
    const auto ownCanvas = rect ? rect->canvas() : nullptr;
    if (!ownCanvas) return;
    const auto visibleLabel =
            std::ranges::find_if(labels, [](const auto& label) { return label && label->canvas() && label->object().isActiveInScene(); });
    if (visibleLabel == labels.end()) return rect->setSize({});
    const uiRect& label = **visibleLabel;
    const float labelScale = label.canvas()->scale();
    // In pixels: a label 200 wide with its pivot at 0 has its centre 100 to the right. Dividing by
    // the own canvas's scale, say 2, gives 100 units.
    const vector2 size = label.actualSize() * labelScale,
                  centerOffset{(0.5f - label.pivot().x) * size.x, (0.5f - label.pivot().y) * size.y};
    rect->setSize({size.x / ownCanvas->scale(), std::max(size.y / ownCanvas->scale(), leastHeight)});
    rect->setPosition(label.position() + vector3{centerOffset.x, centerOffset.y, 0});
}
