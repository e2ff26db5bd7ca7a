#include "platform/ui/uiText.h"

template <class T> static bool write(setting<T>& s, const T& v) {
    if (s() == v) return false;
    s.change(v);
    return true;
}
void uiText::setText(const std::string& t) { if (write(text, t)) changed(); }
void uiText::setFont(const std::string& f) { if (write(font, f)) changed(); }
void uiText::setFontSize(float s) { if (write(fontSize, s)) changed(); }
void uiText::setFontStyle(styles s) { if (write(fontStyle, s)) changed(); }
void uiText::setBold(bool state) { setFontStyle(state ? styles::bold : styles::normal); }
void uiText::setAlignment(alignments a) { if (write(alignment, a)) changed(); }
void uiText::setLineSpacing(float s) { if (write(lineSpacing, s)) changed(); }
void uiText::setWraps(bool state) { if (write(wraps, state)) changed(); }
void uiText::setCutsOff(bool state) { if (write(cutsOff, state)) changed(); }
void uiText::setShrinks(bool state) { if (write(shrinks, state)) changed(); }
vector2 uiText::neededSize() const { return {}; }
void uiText::build(uiPainter&) const {}
