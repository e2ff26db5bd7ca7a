#include "ui/radio/songsManager.h"
#include "blocks/assignMissing.h"
#include "core/gameManager.h"
#include "platform/audio/soundClip.h"
#include "platform/storage/files.h"
#include <filesystem>

void songsManager::start() {
    assignMissingFromScene(gameSystemManager);
    if (!loadSoundsInFolderEnabled && !(gameSystemManager && gameSystemManager->isLoadGameEnabled())) return;
    absolutePath = absolutePathBuild;
    ReloadSounds();
}

void songsManager::removedFromScene() { unloadSongs(); }

void songsManager::unloadSongs() {
    loadRoutines.clear();
    clips.clear();
    for (const auto& song : std::exchange(clipsFromFiles, {})) asset::discard(song);
}

void songsManager::ReloadSounds() {
    unloadSongs();
    if (useInternalSongsList) clips = internalClips;
    std::erase(clips, nullptr);
    std::vector<std::string> files;
    std::error_code failed;
    if (std::filesystem::is_directory(absolutePath, failed)) {
        files = filesIn(absolutePath);
        std::erase_if(files, [&](const std::string& name) { return !IsValidFileType(name); });
    } else
        logInformation("Directory with song files doesn't exist. If you want to use the radio system, place some .wav files on the folder "
                + absolutePathEditor + " inside the project folder.");
    numberOfSongs = static_cast<int>(clips.size() + files.size());
    updateSongsLoaded();
    for (const std::string& name : files) loadRoutines.emplace_back() = LoadFile(absolutePath + "/" + name);
}

bool songsManager::IsValidFileType(const std::string& fileName) const {
    const std::size_t dot = fileName.rfind('.');
    return dot != std::string::npos && contains(validExtensions, fileName.substr(dot));
}

routine songsManager::LoadFile(std::string path) {
    const ref<soundClip> song = soundClip::fromFile(path);
    clipsFromFiles.push_back(song);
    while (!song->isReady()) co_await nextFrame();
    if (song->hasFailed() || song->length() <= 0) --numberOfSongs;  // the others play
    else clips.push_back(song);
    updateSongsLoaded();
}

void songsManager::updateSongsLoaded() { songsLoaded = static_cast<int>(clips.size()) == numberOfSongs; }
