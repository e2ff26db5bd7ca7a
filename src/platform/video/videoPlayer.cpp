#include "platform/video/videoPlayer.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/texture.h"
#include "platform/storage/files.h"
#include "platform/video/inside/filmReader.h"

bool video::load(const std::string& path) {
    if (!fileExists(path)) return standIn("there is no film " + path);
    path_ = path;
    return true;
}

static std::string soundBeside(const video& film) { return film.file().substr(0, film.file().rfind('.')) + ".ogg"; }

void videoPlayer::prepare() {
    failed_ = false;
    film_ = clip && !clip->path().empty() ? std::make_shared<filmReader>(clip->path()) : nullptr;
    if (!film_) fail();
}
bool videoPlayer::isPrepared() const { return film_ && film_->state() == filmReader::states::open; }
/// Said once for each attempt.
void videoPlayer::fail() {
    if (!std::exchange(failed_, true)) logWarning("the film " + (clip ? clip->file() : std::string("that is to be played")) + " can't be read", this);
    film_ = nullptr;
    playing_ = false;
}
void videoPlayer::play() {
    if (!film_ || playing_ || time_ > 0) prepare();
    if (!film_) return;
    playing_ = true;
    time_ = 0;
    hasSound_ = sound && fileExists(clip->path().substr(0, clip->path().rfind('.')) + ".ogg");
    if (!hasSound_) return;
    sound->clip = assetNamed<soundClip>(soundBeside(*clip));
    sound->play();
}
void videoPlayer::stop() {
    if (std::exchange(playing_, false) && hasSound_ && sound) sound->stop();
    film_ = nullptr;
    time_ = 0;
}
void videoPlayer::removedFromScene() { asset::discard(picture_); }

void videoPlayer::frame() {
    if (!film_) return;
    if (film_->state() == filmReader::states::damaged) return fail();
    if (!playing_ || film_->state() == filmReader::states::opening) return;
    const bool isHeard = hasSound_ && sound && sound->isPlaying();
    time_ = isHeard ? std::max(time_, static_cast<double>(sound->time())) : time_ + realFrameTime();
    if (image next; film_->take(time_, next)) {
        if (!picture_) picture_ = asset::make<texture>("film");
        picture_->setImage(std::move(next), texture::filtering::smooth);
    }
    if (!film_->isOver(time_)) return;
    if (loop) play();
    else playing_ = false;
}
