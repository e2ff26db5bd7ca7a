#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "platform/ui/uiToggle.h"

void uiButton::created() {
    uiControl::created();
    if (!caption.empty()) setCaption(caption);
}

void uiButton::click() { onClick(this); }

void uiButton::setCaption(const std::string& c) {
    caption = c;
    if (const auto t = object().getBelow<uiText>(true)) t->setText(c);
}

void uiButton::pointerClicked(const pointerInfo&) { click(); }

void uiToggle::created() {
    uiControl::created();
    if (!mark)
        if (const auto part = object().get<uiRect>()->part("mark")) mark = &part->object();
    if (mark) mark->setActive(isOn);
}

void uiToggle::setIsOn(bool state) {
    if (!isOn.change(state)) return;
    if (mark) mark->setActive(state);
    onChange(this);
    onValue(state);
}

void uiToggle::pointerClicked(const pointerInfo&) { turn(); }
