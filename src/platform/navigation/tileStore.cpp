/*
 * Keeps built tiles from one run to the next in a single file, each under a fingerprint. The first
 * find or add reads the file, and a changed path makes them read anew. save writes only when
 * something was added since the last time.
 */
#include "platform/navigation/inside/tileStore.h"
#include "platform/storage/files.h"
#include <cstring>

// "ways1", then for each tile its fingerprint, a sum of its bytes, its length and the bytes. What does not add up is left out.

static constexpr std::string_view magic = "ways1";
static constexpr std::size_t maxBytes = 64 << 20;

std::string tileStore::filePath() { return persistentFolder() + "/ways.cache"; }

void tileStore::ensureLoaded() {
    if (loadedFrom_ == filePath()) return;
    loadedFrom_ = filePath();
    tiles_.clear();
    const auto content = readFile(loadedFrom_);
    if (!content || !content->starts_with(magic)) return;
    std::size_t offset = magic.size();
    std::uint64_t header[3];
    while (offset + sizeof header <= content->size()) {
        std::memcpy(header, content->data() + offset, sizeof header);
        offset += sizeof header;
        // Compared with what is left, not added to offset, so that a huge length cannot wrap
        // around. The tiles read before it stay.
        if (header[2] > content->size() - offset) return;
        const std::string_view bytes(content->data() + offset, header[2]);
        offset += header[2];
        if (hashOf(bytes) == header[1]) tiles_[header[0]] = {std::string(bytes), false};
    }
}

// The pointer leads into tiles_, and a later add or reload may end it; buildDirtyTiles copies the
// tile at once.
const std::string* tileStore::find(std::uint64_t fingerprint) {
    ensureLoaded();
    const auto i = tiles_.find(fingerprint);
    if (i == tiles_.end()) return nullptr;
    i->second.usedThisRun = true;
    return &i->second.tile;
}

void tileStore::add(std::uint64_t fingerprint, const std::string& tile) {
    ensureLoaded();
    tiles_[fingerprint] = {tile, true};
    changed_ = true;
}

void tileStore::save() {
    if (!std::exchange(changed_, false)) return;
    std::string content(magic);
    // Tiles used in this run go in first. One too large for the remaining room is passed over, and
    // smaller ones after it may still fit.
    for (const bool used : {true, false})  // old ones stay while there is room
        for (const auto& [fingerprint, e] : tiles_) {
            if (e.usedThisRun != used || content.size() + e.tile.size() > maxBytes) continue;
            const std::uint64_t header[] = {fingerprint, hashOf(e.tile), e.tile.size()};
            content.append(reinterpret_cast<const char*>(header), sizeof header).append(e.tile);
        }
    writeFileSafely(filePath(), content);
}
