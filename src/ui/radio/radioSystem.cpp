#include "ui/radio/radioSystem.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/rules.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "ui/radio/songsManager.h"

static const advice volumes[] = {{[](const radioSystem& radio) { return radio.radioVolume <= 0; }, "nobody hears it: say its radioVolume"}};

/// "my.song.ogg" is shown as "my".
static std::string displayName(const soundClip& song) {
    const std::string name = song.file().substr(song.file().rfind('/') + 1);
    return name.substr(0, name.find('.'));
}

void radioSystem::start() {
    setActiveIfPresent(songListElement, false);
    if (!source) {
        source = object().add<soundSource>();
        source->spatial = false;
    }
    source->setVolume(radioVolume);
    if (volumeScrollbar) volumeScrollbar->setValue(radioVolume);
    if (!mainSongsManager) mainSongsManager = MVX_Utils::findOrCreateManager<songsManager>(mainManagerName);
    radioCanBeUsed = bool(mainSongsManager);
    writeText(currentSongNameText, "...");
}

void radioSystem::switchedOff() {
    if (playingSong) stopCurrentSong(), setPlayPauseButtonState(true);
}

void radioSystem::frame() {
    if (!radioCanBeUsed) return;
    if (radioActive && playingSong) {
        if (!movingSongLenghtSlider) updateSongSlider();
        if (!songPaused && (!source->isPlaying() || source->time() > 0.99f * currentSongLength)) handleSongEnd();
    }
    const bool isWanted = radioActive || playSongsOnStart;
    if (!songsLoaded && isWanted && mainSongsManager && mainSongsManager->allSongsLoaded()) {
        songsLoaded = true;
        fillSongList();
        playSongsOnStart |= radioActive && !playingSong;  // it was switched on before there was anything to play
    }
    if (songsLoaded && std::exchange(playSongsOnStart, false)) setRadioActiveState(true);
}

void radioSystem::handleSongEnd() {
    const bool wasLast = currentIndex + 1 >= static_cast<int>(clips().size());
    if (!wasLast || repeatList) return setNextSong();
    stopCurrentSong();
    currentIndex = 0;
    setPlayPauseButtonState(true);
}

// The song

const std::vector<ref<soundClip>>& radioSystem::clips() const {
    static const std::vector<ref<soundClip>> none;
    return mainSongsManager ? mainSongsManager->getSongsList() : none;
}

void radioSystem::PlayCurrent() {
    if (clips().empty() || !source) return;
    currentIndex = std::clamp(currentIndex, 0, static_cast<int>(clips().size()) - 1);
    const ref<soundClip> song = clips()[currentIndex];
    source->clip = song;
    source->play();
    writeText(currentSongNameText, displayName(*song));
    playingSong = true;
    songPaused = false;
    currentSongLength = song->length();
    updateSongSlider();
}

void radioSystem::playCurrentSong() {
    if (playingSong && source->isPlaying()) source->resume();
    else PlayCurrent();
    songPaused = false;
}

void radioSystem::pauseCurrentSong() {
    songPaused = true;
    if (source) source->pause();
}

void radioSystem::stopCurrentSong() {
    playingSong = false;
    if (source) source->stop();
    updateSongSlider();
}

void radioSystem::setNextSong() { changeSong(1); }

void radioSystem::setPreviousSong() { changeSong(-1); }

void radioSystem::changeSong(int step) {
    const int count = static_cast<int>(clips().size());
    if (count == 0) return;
    if (playSongsRandomly) setRandomSongIndex();
    else currentIndex = (currentIndex + step + count) % count;
    setPlayPauseButtonState(false);
    PlayCurrent();
}

void radioSystem::setRandomSong() {
    setRandomSongIndex();
    PlayCurrent();
}

void radioSystem::setRandomSongIndex() {
    const int count = static_cast<int>(clips().size());
    for (int attempt = 0; attempt <= 100 && count > 0; ++attempt)
        if (const int index = randomIntBelow(0, count); index != currentIndex) {
            currentIndex = index;
            return;
        }
    logInformation("loop error");
}

// Bars and buttons

void radioSystem::setRadioVolume() {
    if (!volumeScrollbar) return;
    radioVolume = volumeScrollbar->value;
    if (source) source->setVolume(radioVolume);
}

void radioSystem::setSongPart() {
    if (playingSong && !updatingSongSlider && songLenghtSlider) source->setTime(currentSongLength * songLenghtSlider->value);
}

void radioSystem::updateSongSlider() {
    if (!songLenghtSlider) return;
    updatingSongSlider = true;
    songLenghtSlider->setValue(playingSong && currentSongLength > 0 ? source->time() / currentSongLength : 0);
    updatingSongSlider = false;
}

void radioSystem::setMovingSongLenghtSliderState(bool state) {
    if (playingSong || !state) movingSongLenghtSlider = state;
}

void radioSystem::setPlayPauseButtonState(bool showsPlay) {
    setActiveIfPresent(playButton, showsPlay);
    setActiveIfPresent(pauseButton, !showsPlay);
}

void radioSystem::setRadioActiveState(bool state) {
    radioActive = state;
    if (state) {
        if (!playSongsOnActive || clips().empty()) return;
        PlayCurrent();
        setPlayPauseButtonState(false);
        return;
    }
    if (playingSong) {
        stopCurrentSong();
        setPlayPauseButtonState(true);
    }
    setActiveIfPresent(songListContent, false);
}

// The list of songs

void radioSystem::fillSongList() {
    if (!songListElement || !songListElementParent) return;
    for (const auto& song : clips()) {
        const auto entry = copyTemplate(songListElement, &songListElementParent->object());
        const std::string name = displayName(*song);
        entry->name = "Song List Element (" + name + ")";
        writeText(entry->getBelow<uiText>(true), name);
        songEntries.push_back({entry, song->file()});
    }
}

void radioSystem::selectSongOnList(ref<sceneObject> songButtonPressed) {
    for (const auto& [button, file] : songEntries) {
        if (button != songButtonPressed) continue;
        const auto at = std::find_if(clips().begin(), clips().end(), [&file = file](const auto& song) { return song->file() == file; });
        if (at == clips().end()) return;
        currentIndex = static_cast<int>(at - clips().begin());
        setPlayPauseButtonState(false);
        return PlayCurrent();
    }
}
