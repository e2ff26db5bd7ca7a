#include "blocks/lastQuestion.h"
#include "platform/time/clock.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

/// A double click counts as one press: nobody has read the question yet. Whoever knows it clicks on after 0.36 seconds.
bool lastQuestion::isMeant(const ref<uiImage>& button) {
    const double now = gameTime().realTime;
    const auto words = button ? button->object().getBelow<uiText>() : nullptr;
    if (!words) return true;
    if (button == asking_) return now >= askedAt_ + 0.3;
    takeBack();
    asking_ = button;
    caption_ = words->text();
    shown_ = button->color();
    askedAt_ = now;
    words->setText("Really?");
    button->setColor({0.6f, 0.2f, 0.16f, 1});
    return false;
}
void lastQuestion::takeBack() {
    if (!asking_) return;
    if (const auto words = asking_->object().getBelow<uiText>()) words->setText(caption_);
    asking_->setColor(shown_);
    asking_ = nullptr;
}
