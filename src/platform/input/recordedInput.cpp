/*
 * Replays a text script through one pair of scripted hands. Starting a replay loads all lines and
 * sets the due time to now; from then on each frame runs lines until one moves the due time into
 * the future, so lines without a wait share a frame. The single playback object is reused, so a
 * new replay takes the place of the one before.
 */
#include "platform/input/recordedInput.h"
#include "platform/input/inside/deviceState.h"
#include "platform/input/scriptedInput.h"
#include <fstream>
#include <sstream>

namespace {

class inputPlayback : public frameSystem {
public:
    void play(std::istream& file, std::string name) {
        lines_.clear();
        next_ = 0;
        heldKey_ = keyCode::None;
        name_ = std::move(name);
        // Comments are cut off but empty lines are kept, so that an index here still matches a
        // line of the file.
        for (std::string line; std::getline(file, line);) lines_.push_back(line.substr(0, line.find('#')));
        due_ = gameTime().realTime;
    }

    // The last line may leave a key held or a wait running, so having no more lines is not yet the
    // end.
    bool isPlaying() const { return next_ < lines_.size() || heldKey_ != keyCode::None || !isDue(); }

private:
    bool isDue() const { return gameTime().realTime >= due_ - 1e-6; }  // times are sums of frames, with rounding

    void startFrame() override {
        while (isPlaying() && isDue()) {
            // When the due time comes while a key is held, its `hold` is over. The release goes
            // before the next line, which may press the same key again.
            if (heldKey_ != keyCode::None) input_.release(std::exchange(heldKey_, keyCode::None));
            if (next_ == lines_.size()) break;
            std::istringstream words(lines_[next_++]);
            std::string word;
            if (words >> word && !runCommand(word, words))
                logWarning(name_ + ":" + std::to_string(next_) + ": not understood: " + lines_[next_ - 1]);
        }
    }

    /// False when the rest of the line does not fit the word.
    bool runCommand(const std::string& word, std::istringstream& rest) {
        // A failed read can overwrite n with 0, hence the separate fallback. Callers pass -1 where
        // a missing number must count as wrong.
        const auto readNumber = [&](auto fallback) {
            auto n = fallback;
            return rest >> n ? n : fallback;
        };
        const auto readRest = [&] {
            std::string t;
            std::getline(rest >> std::ws, t);
            // For nothing but blanks the search gives npos, and npos + 1 is 0: the text is empty.
            return t.substr(0, t.find_last_not_of(" \t\r") + 1);
        };
        if (word == "wait") {
            const double seconds = readNumber(-1.0);
            // Adding to the due time, not to the current time, keeps late frames from piling up:
            // two waits of 0.5 end 1.0 after the start.
            due_ += std::max(seconds, 0.0);
            return seconds >= 0;
        }
        if (word == "press" || word == "release" || word == "tap" || word == "hold") {
            std::string name;
            rest >> name;
            const keyCode key = keyNamed(name);
            const double seconds = word == "hold" ? readNumber(-1.0) : 0;
            if (key == keyCode::None || seconds < 0) return false;
            if (word != "release") input_.press(key);
            if (word == "release" || word == "tap") input_.release(key);
            if (word == "hold") heldKey_ = key, due_ += seconds;
            return true;
        }
        if (word == "mouse" || word == "move" || word == "touch") {
            vector2 at;
            if (!(rest >> at.x >> at.y)) return false;
            if (word == "mouse") input_.placeMouse(at);
            else if (word == "move") input_.moveMouse(at);
            else input_.placeFinger(at, readNumber(0));
            return true;
        }
        if (word == "wheel") return input_.turnWheel(readNumber(0.f)), true;
        if (word == "phone") return input_.setTouchPlatform(true), true;
        if (word == "lift") return input_.liftFinger(readNumber(0)), true;
        if (word == "gamepad") {
            const int padNumber = readNumber(0);
            input_.connectGamepad(padNumber, readRest());
            return padNumber > 0;
        }
        if (word == "axis") {
            const float value = readNumber(0.f);
            input_.setAxis(readRest(), value);
            return true;
        }
        return false;
    }

    scriptedInput input_;
    std::string name_;
    std::vector<std::string> lines_;
    std::size_t next_ = 0;
    keyCode heldKey_ = keyCode::None;  // by the `hold` that is running
    double due_ = 0;
};

}

static inputPlayback& playback() {
    static inputPlayback p;
    return p;
}

bool replayInput(const std::string& path) {
    std::ifstream file(path);
    if (!file) {
        logWarning("cannot read the recorded input " + path);
        return false;
    }
    playback().play(file, path);
    devices();  // always has its turn first, so that the frames agree
    world().install(playback());
    return true;
}

bool isReplayingInput() { return playback().isPlaying(); }
