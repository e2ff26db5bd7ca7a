#pragma once
#include "platform/scene/component.h"
#include <list>

class gameManager;
class soundClip;

/// The songs of all radios: those that come with the scene, and the files that the player of the game has put into a folder.
class songsManager : public component {
public:
    bool loadSoundsInFolderEnabled = true;                              ///< Also in scenes that load no saved games.
    std::string absolutePathBuild = ".", absolutePathEditor = "Music";  ///< Folders; the second one is for tools.
    bool useInternalSongsList = false;
    onlyWith(useInternalSongsList) std::vector<ref<soundClip>> internalClips;
    std::vector<std::string> validExtensions = {".ogg", ".wav"};
    std::string absolutePath;           ///< The folder in use.
    std::vector<ref<soundClip>> clips;  ///< First those of the scene, then the files as they get ready.
    int numberOfSongs = 0;              ///< Loading ones, too.
    bool songsLoaded = false;
    ref<gameManager> gameSystemManager;

    void ReloadSounds();

    const std::vector<ref<soundClip>>& getSongsList() const { return clips; }

    bool allSongsLoaded() const { return songsLoaded; }

    bool IsValidFileType(const std::string& fileName) const;

protected:
    void start() override;
    void removedFromScene() override;

private:
    void unloadSongs();
    routine LoadFile(std::string path);
    void updateSongsLoaded();

    std::list<routineSlot> loadRoutines;
    std::vector<ref<soundClip>> clipsFromFiles;
};
