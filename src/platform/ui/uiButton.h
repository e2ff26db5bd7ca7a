#pragma once
#include "platform/ui/uiControl.h"

/// Pressed and let go on the same button, it is clicked.
class uiButton : public uiControl {
public:
    event<ref<uiButton>> onClick;  ///< Passes the button itself.
    std::string caption;           ///< For scene data: goes into the first text below it. Empty: the text stays.

    void click();
    void setCaption(const std::string&);

protected:
    void created() override;
    void pointerClicked(const pointerInfo&) override;
};
