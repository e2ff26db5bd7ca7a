#include "input/touch/tapOnLabel.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

void tapOnLabel::beforeDrawing() {
    const auto mine = object().get<uiRect>();
    const auto on = mine ? mine->canvas() : nullptr;
    if (!on) return;
    const auto shown = std::ranges::find_if(labels, [](const auto& label) { return label && label->canvas() && label->object().isActiveInScene(); });
    if (shown == labels.end()) return mine->setSize({});
    const uiRect& label = **shown;
    const float pixels = label.canvas()->scale();
    const vector2 size = label.wholeSize() * pixels, middle{(0.5f - label.pivot().x) * size.x, (0.5f - label.pivot().y) * size.y};
    mine->setSize({size.x / on->scale(), std::max(size.y / on->scale(), leastHeight)});
    mine->setPosition(label.position() + vector3{middle.x, middle.y, 0});
}
