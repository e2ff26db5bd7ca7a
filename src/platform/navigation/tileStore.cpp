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
    std::uint64_t head[3];
    while (offset + sizeof head <= content->size()) {
        std::memcpy(head, content->data() + offset, sizeof head);
        offset += sizeof head;
        if (head[2] > content->size() - offset) return;
        const std::string_view bytes(content->data() + offset, head[2]);
        offset += head[2];
        if (hashOf(bytes) == head[1]) tiles_[head[0]] = {std::string(bytes), false};
    }
}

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
    for (const bool used : {true, false})  // old ones stay while there is room
        for (const auto& [fingerprint, e] : tiles_) {
            if (e.usedThisRun != used || content.size() + e.tile.size() > maxBytes) continue;
            const std::uint64_t head[] = {fingerprint, hashOf(e.tile), e.tile.size()};
            content.append(reinterpret_cast<const char*>(head), sizeof head).append(e.tile);
        }
    writeFileSafely(filePath(), content);
}
