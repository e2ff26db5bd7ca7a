#include "blocks/confirmation.h"
#include "platform/time/clock.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

/// A double click counts as one press: nobody has read the question yet. Who knows it presses again after 0.36 seconds.
bool confirmation::tryConfirm(const ref<uiImage>& button) {
    const double now = gameTime().realTime;
    const auto text = button ? button->object().getBelow<uiText>() : nullptr;
    if (!text) return true;
    if (button == button_) return now >= askedAt_ + 0.3;
    reset();
    button_ = button;
    originalCaption_ = text->text();
    originalColor_ = button->color();
    askedAt_ = now;
    text->setText("Really?");
    button->setColor({0.6f, 0.2f, 0.16f, 1});
    return false;
}

void confirmation::reset() {
    if (!button_) return;
    if (const auto text = button_->object().getBelow<uiText>()) text->setText(originalCaption_);
    button_->setColor(originalColor_);
    button_ = nullptr;
}
