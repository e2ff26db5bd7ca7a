#pragma once
#include "platform/scene/component.h"

class songsManager;
class soundClip;
class soundSource;
class uiScrollBar;
class uiSlider;
class uiText;

/// A radio with its buttons, bars and list of songs, which it has from the scene's `songsManager`.
class radioSystem : public component {
public:
    float radioVolume = 0;           ///< 0 to 1.
    bool playSongsOnStart = false;   ///< Switches it on as soon as the songs are there.
    bool playSongsOnActive = false;  ///< Whenever it is switched on.
    bool playSongsRandomly = false;
    bool repeatList = false;
    std::string mainManagerName = "Songs Manager";
    ref<uiScrollBar> volumeScrollbar;
    ref<uiText> currentSongNameText;
    ref<uiSlider> songLenghtSlider;  ///< How far the song is, 0 to 1.
    ref<sceneObject> playButton, pauseButton;
    ref<sceneObject> songListContent;  ///< The panel with the list.
    ref<transform> songListElementParent;
    ref<sceneObject> songListElement;  ///< An entry to copy, with a text below it.
    ref<soundSource> source;           ///< By default one on its own object.

    bool radioActive = false;
    bool playingSong = false, songPaused = false;
    bool movingSongLenghtSlider = false;  ///< The player drags it.
    bool songsLoaded = false;             ///< It has the list.
    bool radioCanBeUsed = true;           ///< Not without a manager of songs.
    int currentIndex = 0;
    float currentSongLength = 0;  ///< Seconds.
    ref<songsManager> mainSongsManager;

    void playCurrentSong();
    void pauseCurrentSong();
    void stopCurrentSong();
    void setNextSong();
    void setPreviousSong();
    void setRandomSong();
    void selectSongOnList(ref<sceneObject> songButtonPressed);
    void setRadioVolume();  ///< To what its bar says.
    void setSongPart();     ///< The same with the place in the song.
    void setMovingSongLenghtSliderState(bool state);
    void setRadioActiveState(bool state);

    void setOnlyRadioActiveState(bool state) { radioActive = state; }

    void setPlaySongsRandomlyState(bool state) { playSongsRandomly = state; }

    void setRepeatListState(bool state) { repeatList = state; }

    void setPlayPauseButtonState(bool showsPlay);  ///< True shows the play button, false the other one.

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    struct listEntry {
        ref<sceneObject> button;
        std::string file;
    };

    const std::vector<ref<soundClip>>& clips() const;  // the manager's own list
    void PlayCurrent();
    void setRandomSongIndex();
    void changeSong(int step);
    void handleSongEnd();
    void updateSongSlider();
    void fillSongList();

    std::vector<listEntry> songEntries;
    bool updatingSongSlider = false;  // the bar moves by itself then
};
