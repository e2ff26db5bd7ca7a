// What all sounds are made of: ringing tones, coloured noise, and the room in which both are heard.
#pragma once
#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <sndfile.h>
#include <string>
#include <vector>

using wave = std::vector<float>;
constexpr int rate = 44100;
constexpr float pi = 3.14159265f;

inline std::uint32_t seed = 1;

inline float random(float low, float high) {
    seed = seed * 1664525 + 1013904223;
    return low + (high - low) * static_cast<float>(seed >> 8) / 16777216;
}

inline std::size_t samples(float seconds) { return static_cast<std::size_t>(seconds * rate); }

/// Falls by half in every half-life, after a soft beginning.
inline float envelope(float t, float attack, float halfLife) {
    return std::min(t / attack, 1.f) * std::exp2(-std::max(t - attack, 0.f) / halfLife);
}

/// Something that is struck and rings; its tone may glide to another.
inline wave tone(float hertz, float seconds, float halfLife, float toHertz = 0, float attack = 0.002f) {
    wave w(samples(seconds));
    float phase = 0;
    for (std::size_t i = 0; i < w.size(); ++i) {
        const float t = static_cast<float>(i) / rate;
        w[i] = std::sin(phase) * envelope(t, attack, halfLife);
        phase += 2 * pi * (toHertz ? hertz + (toHertz - hertz) * t / seconds : hertz) / rate;
    }
    return w;
}

/// Lets pass what lies around a frequency; the sharper, the more it whistles.
class bandPass {
public:
    float operator()(float in, float hertz, float q) {
        const float f = 2 * std::sin(pi * std::min(hertz, rate / 6.5f) / rate);
        low_ += f * middle_;
        middle_ += f * (in - low_ - middle_ / q);
        return middle_;
    }

private:
    float low_ = 0, middle_ = 0;
};

/// A rush of air or grit around a frequency, which may glide.
inline wave noise(float hertz, float seconds, float attack, float halfLife, float q = 0.7f, float toHertz = 0) {
    wave w(samples(seconds));
    bandPass filter;
    for (std::size_t i = 0; i < w.size(); ++i) {
        const float t = static_cast<float>(i) / rate, at = toHertz ? hertz + (toHertz - hertz) * t / seconds : hertz;
        const float passed = std::sqrt(pi * at * q / (3 * rate));  // of the noise: a low, narrow band would drown in the tones beside it
        w[i] = filter(random(-1, 1), at, q) * envelope(t, attack, halfLife) * 0.4f / passed;
    }
    return w;
}

inline void mixInto(wave& to, const wave& what, float at, float loudness) {
    const std::size_t from = samples(at);
    to.resize(std::max(to.size(), from + what.size()));
    for (std::size_t i = 0; i < what.size(); ++i) to[from + i] += what[i] * loudness;
}

/// A plucked string: the higher its partials, the sooner they are gone.
inline wave pluckedString(float hertz, float seconds = 1.6f, float halfLife = 0.34f, float attack = 0.002f) {
    wave note;
    for (int partial = 1; partial <= 6; ++partial) {
        const float p = static_cast<float>(partial);
        mixInto(note, tone(hertz * p * (1 + 0.0004f * p * p), seconds, halfLife / p, 0, attack), 0, 0.6f / (p * p));
    }
    return note;
}

/// Steps of a scale: digits, then letters go on; a capital is half a tone lower.
inline float pitch(float key, char note) {
    constexpr int scale[] = {0, 2, 4, 5, 7, 9, 11};
    const bool isFlat = std::isupper(static_cast<unsigned char>(note));
    const int step = note <= '9' ? note - '0' : (isFlat ? note - 'A' : note - 'a') + 10;
    return key * std::exp2(static_cast<float>(scale[step % 7] - isFlat) / 12 + static_cast<float>(step / 7));
}

inline bool isNote(char c) { return std::isalnum(static_cast<unsigned char>(c)); }

/// A few early echoes and a short tail: dry sounds seem to come from inside the head.
inline wave withEchoes(const wave& dry, float size, float loudness) {
    wave wet = dry;
    wet.resize(dry.size() + samples(size * 0.4f));
    for (const float delaySeconds : {0.011f, 0.017f, 0.023f, 0.031f, 0.041f}) {
        const std::size_t delay = samples(delaySeconds * size);
        wave echo(wet.size());
        float filtered = 0;
        for (std::size_t i = delay; i < echo.size(); ++i) {
            const float in = (i - delay < dry.size() ? dry[i - delay] : 0) + 0.55f * echo[i - delay];
            filtered += 0.45f * (in - filtered);  // walls swallow the high tones
            echo[i] = filtered;
        }
        for (std::size_t i = 0; i < wet.size(); ++i) wet[i] += echo[i] * loudness * 0.3f;
    }
    return wet;
}

/// Its end runs into its beginning, so that it can play for ever.
inline wave looped(const wave& w, float overlap) {
    const std::size_t o = samples(overlap);
    wave out(w.begin(), w.end() - static_cast<std::ptrdiff_t>(o));
    for (std::size_t i = 0; i < o; ++i) {
        const float in = std::sqrt(static_cast<float>(i) / static_cast<float>(o)), gone = std::sqrt(1 - in * in);
        out[i] = out[i] * in + w[w.size() - o + i] * gone;
    }
    return out;
}

/// One pole of a filter: what lies below the frequency passes, and what is left lies above.
class onePole {
public:
    explicit onePole(float hertz) : k_(std::tan(pi * hertz / rate)) {}

    float lowPass(float in) {
        const float v = (in - state_) * k_ / (1 + k_), out = v + state_;
        state_ = out + v;
        return out;
    }

    float highPass(float in) { return in - lowPass(in); }

private:
    float k_, state_ = 0;
};

/// How loud the ear finds its loudest moment, in dB(A); a full square wave of 1 kHz has 0.
inline float loudness(const wave& w, float windowSeconds = 0.05f) {
    onePole rumble(20.6f), rumbleToo(20.6f), bass(107.7f), middle(737.9f), treble(12194), trebleToo(12194);
    const std::size_t window = samples(windowSeconds);
    std::vector<double> energy(w.size() + 1);
    double most = 1e-12;
    for (std::size_t i = 0; i < w.size(); ++i) {
        const float heard =
                1.26f * trebleToo.lowPass(treble.lowPass(middle.highPass(bass.highPass(rumbleToo.highPass(rumble.highPass(w[i]))))));
        energy[i + 1] = energy[i] + static_cast<double>(heard) * heard;
        most = std::max(most, energy[i + 1] - energy[i + 1 > window ? i + 1 - window : 0]);
    }
    return static_cast<float>(10 * std::log10(most / static_cast<double>(window)));
}

/// In pieces: the encoder keeps what it is given at once on its stack.
inline void write(const std::string& path, const wave& w, int channels = 1, int perSecond = rate, double quality = 0.3) {
    SF_INFO info{0, perSecond, channels, SF_FORMAT_OGG | SF_FORMAT_VORBIS, 0, 0};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    const std::size_t piece = samples(30);
    for (std::size_t i = 0; i < w.size(); i += piece) sf_write_float(file, &w[i], static_cast<sf_count_t>(std::min(piece, w.size() - i)));
    sf_close(file);
}
