#pragma once
#include "platform/ui/uiLayout.h"

/// One child after the other: a column from the top, or a row from the left.
class uiListLayout : public uiLayout {
public:
    enum class alignments { start, middle, end, stretched };
    bool isRow = false;
    alignments alignment = alignments::stretched;  ///< Across the list.
    bool sharesRoom = false;                       ///< The children share its whole length evenly.

protected:
    vector2 arrange(const std::vector<uiRect*>& children, vector2 space) const override;

private:
    int fitEntriesPerColumn(const std::vector<uiRect*>& children) const;  // answers how many go into a column
};
