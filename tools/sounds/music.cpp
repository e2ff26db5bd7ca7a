// The game's music: one theme in four settings, for bowed and plucked strings in a hall.
#include "waves.h"
#include <array>
#include <numeric>

namespace {

/// What comes from the left and from the right.
struct stereo {
    std::array<wave, 2> channels;

    void mix(const wave& what, float at, float loudness, float pan) {  // -1: the left
        mixInto(channels[0], what, at, loudness * std::sqrt((1 - pan) / 2));
        mixInto(channels[1], what, at, loudness * std::sqrt((1 + pan) / 2));
    }
};

/// Of the scale of C: a dot lets the last note sound on, a dash ends it. Each bar has four beats.
struct setting {
    const char* name;
    float beatsAMinute;
    std::vector<std::string> bowed;  ///< From the highest voice to the lowest, a sign for each bar.
    std::string plucked;             ///< One for each half beat.
    std::string roots;               ///< Of the chords, a sign for each bar: a bass drives them on, and a drum.
    float loudness;                  ///< dB(A)
    bool loops = true;
    float plucks = 1;  ///< How loud beside the bowed ones.
};

/// Three players on one note, none quite like the others. They breathe.
void bow(stereo& to, float hertz, float at, float seconds, float swell, float loudness) {
    for (const float pan : {-0.6f, 0.f, 0.6f}) {
        const float detuned = hertz * std::exp2((pan * 4 + random(-1, 1)) / 1200), vibratoRate = random(4.6f, 5.4f),
                    tremoloRate = random(0.1f, 0.16f), phaseOffset = random(0, 1);
        wave w(samples(seconds + swell));
        onePole wood(900), air(2600);
        float phase = phaseOffset;
        for (std::size_t i = 0; i < w.size(); ++i) {
            const float t = static_cast<float>(i) / rate,
                        step = detuned * (1 + 0.002f * std::min(t / 3, 1.f) * std::sin(2 * pi * (vibratoRate * t + phaseOffset))) / rate;
            phase += step - std::floor(phase + step);
            // rounded: a sharp one rings falsely
            const float fromEdge = std::min(phase, 1 - phase) / step, edge = fromEdge < 1 ? (1 - fromEdge) * (1 - fromEdge) : 0;
            const float string = 2 * phase - 1 + (phase < 0.5f ? edge : -edge);
            const float fadeIn = std::sin(pi / 2 * std::min(t / swell, 1.f)),
                        fadeOut = std::sin(pi / 2 * std::min((seconds + swell - t) / swell, 1.f));
            w[i] = wood.lowPass(air.lowPass(string)) * fadeIn * fadeOut
                    * (0.8f + 0.2f * std::sin(2 * pi * (tremoloRate * t + phaseOffset)));
        }
        to.mix(w, at, loudness, pan);
    }
}

/// It comes back from one side, then from the other.
void pluck(stereo& to, float hertz, float at, float beat, float loudness) {
    const float deep = std::pow(330 / hertz, 0.4f), halfLife = 0.5f * deep;
    loudness *= deep;  // the ear finds high ones louder
    wave note = pluckedString(hertz, 10 * halfLife, halfLife, 0.007f);
    mixInto(note, tone(hertz * 4, 1, 0.07f, 0, 0.004f), 0, 0.05f);  // the nail
    const float pan = random(-0.25f, 0.25f);
    to.mix(note, at, loudness, pan);
    to.mix(note, at + beat * 0.75f, loudness * 0.3f, -0.7f);
    to.mix(note, at + beat * 1.5f, loudness * 0.16f, 0.7f);
}

/// A feedback delay network: 16 delay lines, mixed by a Hadamard matrix, that lose 60 dB in `tail` seconds, high tones sooner. What
/// rings on at the end of a loop is heard at its beginning: it plays twice, and the second time is kept.
void addReverb(stereo& music, bool loops) {
    constexpr float tail = 2.6f, tailOfHigh = 1, high = 5000;

    struct delayLine {
        explicit delayLine(float seconds)
            : buffer(samples(seconds)),
              feedback(std::pow(10.f, -3 * seconds / tail)),
              damping(high / std::sqrt(std::pow(10.f, 6 * seconds * (1 / tailOfHigh - 1 / tail)) - 1)) {}

        wave buffer;
        float feedback;
        onePole damping;
        std::size_t at = 0;
    };

    constexpr std::size_t count = 16;
    std::vector<delayLine> lines;
    for (std::size_t n = 0; n < count; ++n) lines.emplace_back(0.047f * std::pow(1.14f, static_cast<float>(n)));
    std::array deep{onePole(45), onePole(45)}, deeper = deep;
    const stereo dry = music;
    for (int round = loops ? 0 : 1; round < 2; ++round)
        for (std::size_t i = 0; i < dry.channels[0].size(); ++i) {
            std::array<float, count> out;
            for (std::size_t n = 0; n < count; ++n) out[n] = lines[n].damping.lowPass(lines[n].buffer[lines[n].at]) * lines[n].feedback;
            std::array<float, count> in = out;
            for (std::size_t step = 1; step < count; step *= 2)
                for (std::size_t n = 0; n < count; ++n)
                    if (const float a = in[n], b = in[n ^ step]; !(n & step)) in[n] = a + b, in[n ^ step] = a - b;
            for (std::size_t n = 0; n < count; ++n) {
                lines[n].buffer[lines[n].at] = dry.channels[n % 2][i] + in[n] / 4;
                lines[n].at = (lines[n].at + 1) % lines[n].buffer.size();
            }
            for (std::size_t side = 0; side < 2; ++side) {
                float wet = 0;
                for (std::size_t n = side; n < count; n += 2) wet += n & 2 ? -out[n] : out[n];
                music.channels[side][i] = deeper[side].highPass(deep[side].highPass(dry.channels[side][i] + 0.25f * wet));
            }
        }
}

/// Left and right in turn, and half as many samples of each: there is nothing above 10 kHz.
void save(const stereo& music, const setting& its, const std::string& folder) {
    const std::size_t length = music.channels[0].size();
    wave middle(length), out(length);
    for (std::size_t i = 0; i < length; ++i) middle[i] = (music.channels[0][i] + music.channels[1][i]) / 2;
    const float is = ::loudness(middle, 3), louder = std::pow(10.f, (its.loudness - is) / 20);
    float most = 0;
    for (std::size_t i = 0; i < length; ++i) {
        const wave& w = music.channels[i % 2];
        const std::size_t at = i - i % 2;
        out[i] = louder * (w[(at + length - 1) % length] + 2 * w[at] + w[at + 1]) / 4;
        most = std::max(most, std::abs(out[i]));
    }
    std::printf("%-14s %-9s %5.1f dB(A), peak %.2f\n", its.name, "music", its.loudness, most);
    write(folder + "/" + its.name + ".ogg", out, 2, rate / 2, 0.05);
}

void play(const setting& its, const std::string& folder) {
    // bows begin before the beat
    const float beat = 60 / its.beatsAMinute, bar = 4 * beat, swell = std::min(1.6f, bar / 2), ahead = swell / 4;
    const std::size_t length = samples(bar * static_cast<float>(its.bowed[0].size()));
    const auto when = [&](std::size_t halfBeat) { return ahead + beat / 2 * static_cast<float>(halfBeat) + random(0, 0.012f); };
    stereo music;
    for (std::size_t voice = 0; voice < its.bowed.size(); ++voice) {
        const std::string& notes = its.bowed[voice];
        for (std::size_t i = 0; i < notes.size(); ++i) {
            if (!isNote(notes[i])) continue;
            const std::size_t end = std::min(notes.find_first_not_of('.', i + 1), notes.size());
            bow(music, pitch(65.41f, notes[i]), bar * static_cast<float>(i), bar * static_cast<float>(end - i), swell,
                    voice == 0 ? 0.11f : 0.08f);
        }
    }
    for (std::size_t i = 0; i < its.plucked.size(); ++i)
        if (isNote(its.plucked[i]))
            pluck(music, pitch(65.41f, its.plucked[i]), when(i), beat,
                    its.plucks
                            * (i % 8 == 0                ? 1
                                            : i % 2 == 0 ? 0.85f
                                                         : 0.7f)
                            * random(0.9f, 1));
    for (std::size_t i = 0; i < its.roots.size() * 8; ++i) {
        const float at = when(i), loudness = i % 8 ? 0.6f : 0.8f, root = pitch(65.41f, its.roots[i / 8]);
        if (i % 4 == 2) music.mix(noise(4500, 0.3f, 0.012f, 0.03f), at, 0.05f, 0.3f);  // a brush
        if (i % 8 != 0 && i % 8 != 3 && i % 8 != 6) continue;
        music.mix(pluckedString(root, 2.5f, 0.25f, 0.01f), at, loudness, 0);
        music.mix(tone(110, 0.6f, 0.07f, 20, 0.006f), at, loudness * 0.6f, 0);
        music.mix(pluckedString(root * 2, 1.5f, 0.15f, 0.007f), at, loudness * 0.6f, 0);  // small loudspeakers have no bass,
        music.mix(tone(520, 0.2f, 0.022f, 260, 0.004f), at, loudness * 0.3f, 0);          // but let one hear the drum's skin
    }
    for (wave& w : music.channels) {
        w.resize(std::max(w.size(), length));
        if (its.loops)
            for (std::size_t i = length; i < w.size(); ++i) w[i % length] += w[i];
        w.resize(length);
        // it grows, and calms down
        for (std::size_t i = 0; i < length; ++i) w[i] *= 0.75f + 0.25f * std::sin(pi * static_cast<float>(i) / static_cast<float>(length));
    }
    addReverb(music, its.loops);
    const auto energy = [](const wave& w) { return std::inner_product(w.begin(), w.end(), w.begin(), 0.0); };
    const float balance = static_cast<float>(std::sqrt(energy(music.channels[0]) / energy(music.channels[1])));
    for (float& v : music.channels[1]) v *= balance;  // the hall carries the theme's tones better to one side
    save(music, its, folder);
}

}

void makeMusic(const std::string& folder) {
    seed = 1;  // whatever was made before
    const std::string walk = "e.i.m...l...i...c.g.k...j...g...a.l.p...n.m.l...m...l...k.......",
                      turn = "onm.j...........pon.k...........qpn.l...m.l.J...i.l.n...m...k...",
                      home = "e.i.m...n...i...c.g.k...l...j...a.l.p...q.p.m...l...e...........";
    play({"theme", 72, {"g.....h.g.f.e..fg....fg-", "f.e....de.d.cCb.....c.b-", "b...c.b.a.b.989a9....a9-", "7.5.3.4.1.2.3.4.0.5.340-"},
                 walk + turn + home, "", -27.5f},
            folder);
    play({"themeFar", 60, {"g....-------g.efg.------", "b...c-------a.cCb.------", "7.5.3-------8.3.7.------"},
                 std::string(128, '.') + "e...i...m.......", "", -38.5f, true, 0.35f},
            folder);
    play({"themeFight", 120, {"e.....d.e...f.d.", "c...b...c.....C.", "9.a.9.8.9.a...9."},
                 "c.g.k...j...g...a.e.i...h...e...e.i.m...l...i...m.l.k.i.k.......c.g.k.l.j...g...h.l.n...m.l.j...f.j.l.m.o...m...n.l.k...J.......",
                 "5533774455338822", -37.5f},
            folder);
    play({"themeEnd", 72, {"g......fg.hg-", "f.e....de...-", "b...c.b...cb-", "0.5.3.4.0...-"},
                 "7.......e.i.m...n...l...c.g.k.l.a.l.p...q.p.n.m.n...m...m...k...l.......i.l.n...s.......................", "", -27,
                 false},
            folder);
}
