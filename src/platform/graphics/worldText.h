#pragma once
#include "platform/graphics/renderer.h"

/// Text in the scene.
class worldText : public renderer {
public:
    worldText();
    setting<std::string> text;
    setting<float> size = 0.3f;  ///< Metres from line to line.
    bool bold = false;
    bool facesCamera =
            true;     ///< And from near it stays as large as a headline. Otherwise it is read looking along its object's forward axis.
    float reach = 0;  ///< Metres from which it can be read, fading toward them; 0: from everywhere.
    bool givesWay = false;  ///< To nearer ones that do, too: it fades where they would cover each other.
    enum class alignments { left, center, right } alignment = alignments::center;

    void setText(const std::string&);
    void setSize(float);
    bounds box() const override;

protected:
    ref<material> defaultMaterial(int part) const override;
    void onChanged() override;
    void addQuads(billboards&) const override;
    void switchedOn() override;
    void switchedOff() override;

private:
    friend class renderSystem;
    int textIndex_ = -1;              // in `rendering().texts`
    shared<class textLines> layout_;  // as last laid out
};
