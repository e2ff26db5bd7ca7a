#pragma once
#include "platform/ui/uiGraphic.h"

/// Text, sharp at any scale. "\n" starts a new line. The pointer reaches what lies behind, unless it is told otherwise.
class uiText : public uiGraphic {
public:
    uiText();
    enum class alignments { topLeft, top, topRight, left, center, right, bottomLeft, bottom, bottomRight };
    enum class styles { normal, bold };
    setting<std::string> text;
    setting<std::string> font = std::string("sans");       ///< Or "mono", "serif".
    setting<float> fontSize = 24;             ///< In units of the canvas; lines stand a little further apart.
    setting<styles> fontStyle = styles::normal;
    setting<alignments> alignment = alignments::center;
    setting<float> lineSpacing = 1;
    setting<::color> shadow = ::color::clear; ///< Lies round each letter, so that it can be read over anything.
    setting<bool> wraps = true;               ///< Breaks lines at its width; otherwise they run over it.
    setting<bool> cutsOff = false;            ///< Leaves out the lines that its height has no room for.
    setting<bool> shrinks = false;            ///< Takes a smaller size where the text would not fit.
    setting<vector2> growsTo;                 ///< In a list it has the room that its words need, up to this. Zero: that of its rect.

    void setText(const std::string&);
    void setFont(const std::string&);
    void setFontSize(float);
    void setFontStyle(styles);
    void setBold(bool);
    void setAlignment(alignments);
    void setLineSpacing(float);
    void setShadow(::color);
    void setWraps(bool);
    void setCutsOff(bool);
    void setShrinks(bool);
    vector2 neededSize() const;               ///< For the whole text at its present width.

protected:
    void build(uiPainter&) const override;

private:
    template <class T> void write(setting<T>&, const T&);
    /// Breaks it into lines for a room in units; answers how many units a pixel of its letters measures.
    float lay(vector2 room, float pixelsPerUnit) const;
    std::shared_ptr<class textLines> lines_;  // as last laid out
};
