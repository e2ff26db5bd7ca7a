#pragma once
#include "platform/ui/uiGraphic.h"

/// Text, sharp at any scale. "\n" starts a new line. The pointer reaches what lies behind, unless it is told otherwise.
class uiText : public uiGraphic {
public:
    uiText() { takesPointer.change(false); }
    enum class alignments { topLeft, top, topRight, left, center, right, bottomLeft, bottom, bottomRight };
    enum class styles { normal, bold };
    setting<std::string> text;
    setting<std::string> font = std::string("sans");       ///< Or "mono", "serif".
    setting<float> fontSize = 24;             ///< Height of a line, in units of the canvas.
    setting<styles> fontStyle = styles::normal;
    setting<alignments> alignment = alignments::center;
    setting<float> lineSpacing = 1;
    setting<bool> wraps = true;               ///< Breaks lines at its width; otherwise they run over it.
    setting<bool> cutsOff = false;            ///< Leaves out the lines that its height has no room for.
    setting<bool> shrinks = false;            ///< Takes a smaller size where the text would not fit.

    void setText(const std::string&);
    void setFont(const std::string&);
    void setFontSize(float);
    void setFontStyle(styles);
    void setBold(bool);
    void setAlignment(alignments);
    void setLineSpacing(float);
    void setWraps(bool);
    void setCutsOff(bool);
    void setShrinks(bool);
    vector2 neededSize() const;               ///< For the whole text at its present width.

protected:
    void build(uiPainter&) const override;
};
