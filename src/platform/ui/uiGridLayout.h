#pragma once
#include "platform/ui/uiLayout.h"

/// Cells of one size, row by row from the top left.
class uiGridLayout : public uiLayout {
public:
    vector2 cellSize = {100, 100};
    int columns = 0;  ///< 0: as many as fit.

protected:
    vector2 arrange(const std::vector<uiRect*>& children, vector2 space) const override;
};
