#include "platform/video/videoPlayer.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/texture.h"
#include "platform/storage/files.h"
#include "platform/video/inside/videoDecoder.h"

bool video::load(const std::string& path) {
    if (!fileExists(path)) return failWith("there is no film " + path);
    diskPath_ = path;
    return true;
}

static std::string soundFileNameOf(const video& film) { return film.file().substr(0, film.file().rfind('.')) + ".ogg"; }

void videoPlayer::prepare() {
    failed_ = false;
    decoder_ = clip && !clip->path().empty() ? std::make_shared<videoDecoder>(clip->path()) : nullptr;
    if (!decoder_) fail();
}

bool videoPlayer::isPrepared() const { return decoder_ && decoder_->state() == videoDecoder::states::open; }

/// Said once for each attempt.
void videoPlayer::fail() {
    if (!std::exchange(failed_, true))
        logWarning("the film " + (clip ? clip->file() : std::string("that is to be played")) + " can't be read", this);
    decoder_ = nullptr;
    playing_ = false;
}

void videoPlayer::play() {
    if (!decoder_ || playing_ || time_ > 0) prepare();
    if (!decoder_) return;
    playing_ = true;
    time_ = 0;
    hasSound_ = sound && fileExists(clip->path().substr(0, clip->path().rfind('.')) + ".ogg");
    if (!hasSound_) return;
    sound->clip = assetNamed<soundClip>(soundFileNameOf(*clip));
    sound->play();
}

void videoPlayer::stop() {
    if (std::exchange(playing_, false) && hasSound_ && sound) sound->stop();
    decoder_ = nullptr;
    time_ = 0;
}

void videoPlayer::removedFromScene() { asset::discard(picture_); }

void videoPlayer::frame() {
    if (!decoder_) return;
    if (decoder_->state() == videoDecoder::states::failed) return fail();
    if (!playing_ || decoder_->state() == videoDecoder::states::opening) return;
    const bool isSoundPlaying = hasSound_ && sound && sound->isPlaying();
    time_ = isSoundPlaying ? std::max(time_, static_cast<double>(sound->time())) : time_ + realFrameTime();
    if (image next; decoder_->takeFrame(time_, next)) {
        if (!picture_) picture_ = asset::make<texture>("film");
        picture_->setImage(std::move(next), texture::filtering::bilinear);
    }
    if (!decoder_->isOver(time_)) return;
    if (loop) play();
    else playing_ = false;
}
