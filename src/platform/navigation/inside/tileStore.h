#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>

/// Built tiles on the disk, by their content, so that a scene is worked out only once.
class tileStore {
public:
    const std::string* find(std::uint64_t fingerprint);
    void add(std::uint64_t fingerprint, const std::string& tile);
    void save();  ///< If there is something new.

private:
    void ensureLoaded();
    static std::string filePath();

    struct entry {
        std::string tile;
        bool usedThisRun;
    };

    std::unordered_map<std::uint64_t, entry> tiles_;
    std::string loadedFrom_;
    bool changed_ = false;
};
