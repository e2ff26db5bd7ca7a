#pragma once
#include "platform/ui/uiGraphic.h"

/// Text, sharp at any scale. "\n" starts a new line. The pointer reaches what lies behind, unless it is told otherwise.
class uiText : public uiGraphic {
public:
    uiText();
    enum class alignments { topLeft, top, topRight, left, center, right, bottomLeft, bottom, bottomRight };
    enum class styles { normal, bold };
    setting<std::string> text;
    setting<std::string> font = std::string("sans");  ///< Or "mono", "serif".
    setting<float> fontSize = 24;                     ///< In units of the canvas; lines stand a little further apart.
    setting<styles> fontStyle = styles::normal;
    setting<alignments> alignment = alignments::center;
    setting<float> lineSpacing = 1;
    setting<::color> shadow = ::color::clear;  ///< Lies round each letter, so that it can be read over anything.
    setting<bool> wraps = true;                ///< Breaks lines at its width; otherwise they run over it.
    setting<bool> cutsOff = false;             ///< Leaves out the lines that its height has no room for.
    setting<bool> shrinks = false;             ///< Takes a smaller size where the text would not fit.
    setting<vector2> growsTo;                  ///< In a list it has the room that its words need, up to this. Zero: that of its rect.

    void setText(const std::string& t) { assign(text, t); }

    void setFont(const std::string& f) { assign(font, f); }

    void setFontSize(float s) { assign(fontSize, s); }

    void setFontStyle(styles s) { assign(fontStyle, s); }

    void setBold(bool state) { setFontStyle(state ? styles::bold : styles::normal); }

    void setAlignment(alignments a) { assign(alignment, a); }

    void setLineSpacing(float s) { assign(lineSpacing, s); }

    void setShadow(::color c) { assign(shadow, c); }

    void setWraps(bool state) { assign(wraps, state); }

    void setCutsOff(bool state) { assign(cutsOff, state); }

    void setShrinks(bool state) { assign(shrinks, state); }

    vector2 preferredSize() const;  ///< For the whole text at its present width.

protected:
    void paint(uiPainter&) const override;

private:
    /// Breaks it into lines for a room in units; answers how many units a pixel of its letters measures.
    float layOutLines(vector2 space, float pixelsPerUnit) const;
    shared<class textLines> lines_;  // as last laid out
};
