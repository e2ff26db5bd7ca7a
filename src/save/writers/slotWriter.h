#pragma once
#include "blocks/slotRecords.h"
#include "save/writers/componentWriter.h"

/// A writer with a file of its own that holds records of this kind, as `slotRecords` describes it.
template <auto players> class slotWriter : public componentWriter {
protected:
    static auto recordsIn(const std::string& path) { return slotRecords(path, players); }
    void copySlot(int from, int to, const std::string& path) override { recordsIn(path).keepAsIn(from, to); }
};
