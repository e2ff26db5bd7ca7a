// Makes the game's own sounds: `ninja sounds` writes them to data/sounds.
// It says how loud each one is, and fails if sounds of one kind differ by more than the ear forgives.
#include "waves.h"

void makeMusic(const std::string& folder);  // music.cpp

/// Sounds of one kind are equally loud, so that none of them needs a volume of its own.
struct kind {
    const char* name;
    float loudness;                ///< dB(A)
    float least = 0, most = -100;  ///< Of those made.
};

namespace kinds {
static kind step{"step", -24}, body{"body", -22}, swing{"swing", -23}, hit{"hit", -21}, shot{"shot", -16}, breaking{"breaking", -15},
        handling{"handling", -22}, signal{"signal", -21}, door{"door", -20}, air{"air", -24}, hum{"hum", -30}, idle{"idle", -38},
        warning{"warning", -19}, note{"note", -16}, song{"song", -19};
}

static bool allAlike = true;

static std::string folder;

static void save(const std::string& name, wave w, kind& of, bool loops = false) {
    float most = 1e-6f;
    for (const float s : w) most = std::max(most, std::abs(s));
    if (!loops)
        while (w.size() > 1 && std::abs(w.back()) < most * 0.002f) w.pop_back();
    const std::size_t out = loops ? 0 : std::min(w.size(), samples(0.01f));
    const float louder = std::min(std::pow(10.f, (of.loudness - loudness(w)) / 20), 0.92f / most);  // but never clipped
    for (std::size_t i = 0; i < w.size(); ++i)
        w[i] *= louder * (w.size() - i < out ? static_cast<float>(w.size() - i) / static_cast<float>(out) : 1);

    const float is = loudness(w);
    of.least = std::min(of.least, is), of.most = std::max(of.most, is);
    const bool alike = of.most - of.least <= 6;
    allAlike = allAlike && alike;
    std::printf("%-14s %-9s %5.1f dB(A), peak %.2f%s\n", name.c_str(), of.name, is, most * louder,
            alike ? "" : "  MORE THAN 6 dB FROM ANOTHER OF ITS KIND");

    write(folder + "/" + name + ".ogg", w);
}

/// Heel and sole, never twice the same. What differs is the ground.
template <class Ground>
static wave step(Ground&& ground) {
    wave w;
    ground(w, 0, 1);
    ground(w, random(0.055f, 0.075f), random(0.4f, 0.55f));
    return w;
}

static void ring(wave& w, float at, float loudness, std::initializer_list<float> tones, float halfLife) {
    for (const float hertz : tones)
        mixInto(w, tone(hertz * random(0.96f, 1.04f), halfLife * 8, halfLife * 300 / (hertz + 200)), at,
                loudness * random(0.6f, 1) * 250 / (hertz + 250));
}

static void steps() {
    const auto stone = [](wave& w, float at, float l) {
        mixInto(w, tone(random(85, 105), 0.12f, 0.018f, 60), at, 0.8f * l);
        mixInto(w, noise(random(1500, 2100), 0.12f, 0.001f, 0.011f), at, 0.8f * l);
        mixInto(w, noise(4200, 0.1f, 0.004f, 0.014f), at + 0.006f, 0.22f * l);
    };
    const auto metal = [](wave& w, float at, float l) {
        mixInto(w, tone(95, 0.12f, 0.02f, 70), at, 0.7f * l);
        mixInto(w, noise(2600, 0.06f, 0.001f, 0.006f), at, 0.35f * l);
        ring(w, at, 0.5f * l, {287, 431, 702, 1118, 1673}, 0.16f);
    };
    const auto wood = [](wave& w, float at, float l) {
        mixInto(w, noise(900, 0.08f, 0.001f, 0.009f), at, 0.5f * l);
        ring(w, at, l, {112, 178, 297, 455}, 0.035f);
    };
    const auto grass = [](wave& w, float at, float l) {
        mixInto(w, tone(75, 0.1f, 0.02f, 55), at, 0.35f * l);
        mixInto(w, noise(random(2400, 3200), 0.2f, 0.02f, 0.03f), at, 0.5f * l);
        for (int blade = 0; blade < 14; ++blade)
            mixInto(w, noise(random(3000, 6000), 0.02f, 0.001f, 0.003f, 2), at + random(0, 0.1f), random(0.1f, 0.45f) * l);
    };
    for (int i = 1; i <= 4; ++i) {
        const std::string n = std::to_string(i);
        save("stepStone" + n, withEchoes(step(stone), 1, 0.35f), kinds::step);
        save("stepMetal" + n, withEchoes(step(metal), 1.4f, 0.5f), kinds::step);
        save("stepWood" + n, withEchoes(step(wood), 1, 0.3f), kinds::step);
        save("stepGrass" + n, step(grass), kinds::step);
    }
    wave jump;  // cloth and a push of the foot
    mixInto(jump, noise(500, 0.25f, 0.05f, 0.06f, 0.8f, 1400), 0.02f, 0.8f);
    stone(jump, 0, 0.5f);
    save("jump", withEchoes(jump, 1, 0.3f), kinds::body);
    wave land;
    stone(land, 0, 1);
    stone(land, 0.03f, 0.7f);
    mixInto(land, tone(80, 0.25f, 0.05f, 42), 0, 0.3f);
    mixInto(land, noise(600, 0.2f, 0.01f, 0.05f), 0.02f, 0.4f);
    save("land", withEchoes(land, 1.2f, 0.35f), kinds::body);
}

/// What a whole body does: it sinks to the ground, or goes into water.
static void bodies() {
    wave fall;  // the knees, then all the rest
    for (const float at : {0.f, 0.24f}) {
        mixInto(fall, tone(105, 0.25f, 0.04f, 48), at, at > 0 ? 1 : 0.5f);
        mixInto(fall, noise(520, 0.3f, 0.004f, 0.04f, 0.7f, 260), at, at > 0 ? 0.9f : 0.5f);
    }
    mixInto(fall, noise(1900, 0.4f, 0.1f, 0.08f), 0.05f, 0.25f);
    save("fall", withEchoes(fall, 1, 0.3f), kinds::body);
    wave splash = noise(900, 0.7f, 0.01f, 0.09f, 0.6f, 420);
    mixInto(splash, noise(3400, 0.8f, 0.06f, 0.12f, 0.6f, 2200), 0.02f, 0.7f);
    for (int drop = 0; drop < 12; ++drop) {
        const float hertz = random(700, 1800);
        mixInto(splash, tone(hertz, 0.06f, 0.01f, hertz * 1.5f), random(0.2f, 0.8f), random(0.05f, 0.2f));
    }
    save("splash", withEchoes(splash, 1, 0.3f), kinds::body);
    wave stroke = noise(620, 0.5f, 0.09f, 0.08f, 0.7f, 340);  // an arm that goes in and pulls through
    for (int drop = 0; drop < 4; ++drop) {
        const float hertz = random(600, 1300);
        mixInto(stroke, tone(hertz, 0.06f, 0.01f, hertz * 1.5f), random(0.12f, 0.4f), random(0.05f, 0.15f));
    }
    save("stroke", withEchoes(stroke, 1, 0.2f), kinds::body);
    const auto earth = [](wave& w, float at, float l) {  // trodden hard, with some grit on it
        mixInto(w, tone(random(75, 95), 0.12f, 0.02f, 55), at, 0.6f * l);
        mixInto(w, noise(random(900, 1300), 0.1f, 0.002f, 0.014f), at, 0.7f * l);
        mixInto(w, noise(2600, 0.1f, 0.006f, 0.016f), at + 0.008f, 0.18f * l);
    };
    for (int i = 1; i <= 4; ++i) save("stepEarth" + std::to_string(i), step(earth), kinds::step);
    wave lift = noise(260, 0.9f, 0.22f, 0.12f, 1.6f, 1100);  // the weight goes, and the air comes along
    for (const float hertz : {110.f, 165.f, 221.f}) mixInto(lift, tone(hertz, 0.9f, 0.2f, hertz * 1.5f), 0.04f, 0.16f);
    save("lift", withEchoes(lift, 1, 0.3f), kinds::body);
}

/// A weapon leaves its holster, or goes back: cloth, then what is loose on it.
static void holsters() {
    wave draw = noise(1500, 0.2f, 0.05f, 0.03f, 0.7f, 2600);
    ring(draw, 0.11f, 0.5f, {520, 1180, 1930}, 0.016f);
    mixInto(draw, noise(2300, 0.05f, 0.001f, 0.005f), 0.11f, 0.8f);
    save("draw", withEchoes(draw, 0.8f, 0.25f), kinds::handling);
}

/// What leaves in flames: a rocket with a thump and a rush that flies off, and a breath of fire.
static void flames() {
    wave launch = noise(700, 1.2f, 0.03f, 0.16f, 0.7f, 2400);
    mixInto(launch, noise(150, 0.9f, 0.002f, 0.1f, 0.6f, 60), 0, 1.2f);
    mixInto(launch, tone(105, 0.4f, 0.06f, 45), 0, 0.7f);
    save("launch", withEchoes(launch, 1.8f, 0.4f), kinds::shot);
    wave flame = noise(320, 1.9f, 0.12f, 0.34f, 0.6f, 170);
    for (int i = 0; i < 12; ++i)
        mixInto(flame, noise(random(1800, 4500), 0.03f, 0.0005f, 0.004f), random(0.05f, 1.2f), random(0.1f, 0.35f));
    save("flame", flame, kinds::body);
}

static void controls() {
    wave click;  // small and round; it is heard a thousand times
    mixInto(click, tone(1250, 0.06f, 0.008f), 0, 0.6f);
    mixInto(click, tone(620, 0.08f, 0.012f), 0, 0.5f);
    save("click", click, kinds::signal);
    wave lever;
    ring(lever, 0, 0.6f, {210, 530, 890, 1430}, 0.04f);
    mixInto(lever, noise(1800, 0.05f, 0.001f, 0.006f), 0, 0.8f);
    ring(lever, 0.09f, 1, {160, 340, 610}, 0.05f);
    mixInto(lever, noise(1200, 0.06f, 0.001f, 0.008f), 0.09f, 1);
    save("switch", withEchoes(lever, 1, 0.4f), kinds::handling);
    wave pickup;  // a rising fifth and an octave, like a small marimba
    int note = 0;
    for (const float hertz : {523.25f, 783.99f, 1046.5f}) {
        mixInto(pickup, tone(hertz, 0.5f, 0.06f), 0.07f * static_cast<float>(note), 0.6f);
        mixInto(pickup, tone(hertz * 3.93f, 0.1f, 0.012f), 0.07f * static_cast<float>(note++), 0.12f);
    }
    save("pickup", withEchoes(pickup, 1.5f, 0.4f), kinds::signal);
    wave bow;  // the string slaps back, and hums
    ring(bow, 0, 0.5f, {390, 900, 1700}, 0.012f);
    for (const float partial : {1.f, 2.02f, 3.05f, 4.1f})
        mixInto(bow, tone(138 * partial, 0.4f, 0.045f / partial, 126 * partial), 0.004f, 0.4f);
    save("bow", withEchoes(bow, 1, 0.3f), kinds::handling);
}

static void doors() {
    const auto slide = [](float from, float to) {  // a motor, rollers on a rail, and air
        wave w;
        for (const float partial : {1.f, 2.01f, 3.02f, 4.98f})
            mixInto(w, tone(from * partial, 0.95f, 0.9f, to * partial), 0.03f, 0.16f / partial);
        mixInto(w, noise(700, 0.95f, 0.12f, 0.5f, 0.8f, 1100), 0, 0.35f);
        mixInto(w, noise(3500, 0.4f, 0.01f, 0.08f), 0, 0.25f);
        return w;
    };
    wave open = slide(70, 105);
    ring(open, 0, 0.5f, {140, 320, 560}, 0.05f);
    ring(open, 0.92f, 0.7f, {95, 180, 410}, 0.07f);
    save("doorOpen", withEchoes(open, 2, 0.4f), kinds::door);
    wave close = slide(105, 75);
    ring(close, 0.92f, 1.6f, {62, 118, 240, 520}, 0.1f);
    mixInto(close, noise(900, 0.1f, 0.001f, 0.02f), 0.92f, 0.9f);
    save("doorClose", withEchoes(close, 2, 0.45f), kinds::door);
}

static void surroundings() {
    wave wind(samples(9.5f));  // gusts: two winds that drift past each other
    bandPass low, high;
    for (std::size_t i = 0; i < wind.size(); ++i) {
        const float t = static_cast<float>(i) / rate, gust = 0.5f + 0.3f * std::sin(t * 0.74f) + 0.2f * std::sin(t * 1.9f + 1);
        const float n = random(-1, 1);
        wind[i] = low(n, 180 + 160 * gust, 1.2f) * (0.5f + 0.5f * gust) + high(n, 600 + 500 * gust, 3) * 0.16f * gust * gust;
    }
    save("wind", looped(wind, 1.5f), kinds::air, true);

    wave hum(samples(7.5f));  // a large building: ventilation and far machines
    bandPass air;
    for (std::size_t i = 0; i < hum.size(); ++i) {
        const float t = static_cast<float>(i) / rate;
        hum[i] = air(random(-1, 1), 240, 0.6f) * 0.35f + 0.05f * std::sin(2 * pi * 50 * t) * (1 + 0.2f * std::sin(t * 0.9f))
                + 0.04f * std::sin(2 * pi * 100.4f * t) + 0.04f * std::sin(2 * pi * 149 * t) * (1 + 0.5f * std::sin(t * 1.3f));
    }
    save("hall", looped(hum, 1.5f), kinds::hum, true);
}

static void breaking() {
    wave blast = noise(90, 2.2f, 0.004f, 0.28f, 0.6f, 40);  // a thump, the tear of air, and what comes down
    mixInto(blast, tone(74, 0.9f, 0.16f, 30), 0, 0.6f);
    mixInto(blast, noise(1500, 0.5f, 0.002f, 0.05f), 0, 0.9f);
    for (int i = 0; i < 14; ++i) mixInto(blast, noise(random(900, 3200), 0.08f, 0.001f, 0.012f), random(0.25f, 1.3f), random(0.05f, 0.2f));
    save("explosion", withEchoes(blast, 3, 0.5f), kinds::breaking);

    wave wood(samples(0.9f));  // boards that split, then fall
    for (int i = 0; i < 9; ++i) {
        const float at = i < 5 ? random(0, 0.09f) : random(0.2f, 0.6f), loudness = i < 5 ? 0.9f : 0.35f;
        mixInto(wood, noise(random(1200, 2600), 0.06f, 0.001f, 0.01f), at, loudness);
        ring(wood, at, loudness * 0.7f, {random(160, 240), random(380, 560), random(800, 1100)}, 0.03f);
    }
    save("woodBreaks", withEchoes(wood, 1.3f, 0.35f), kinds::breaking);

    wave fire(samples(6.5f));  // a low roar that flickers, and wood that cracks in it
    bandPass roar;
    for (std::size_t i = 0; i < fire.size(); ++i) {
        const float t = static_cast<float>(i) / rate, flicker = 0.6f + 0.25f * std::sin(t * 7.1f) + 0.15f * std::sin(t * 12.7f + 2);
        fire[i] = roar(random(-1, 1), 190 + 90 * flicker, 0.6f) * flicker;
    }
    for (int i = 0; i < 40; ++i) mixInto(fire, noise(random(1800, 5000), 0.03f, 0.0005f, 0.004f), random(0, 6.3f), random(0.1f, 0.5f));
    save("fire", looped(fire, 1.2f), kinds::air, true);
}

static void shots() {
    const auto gun = [](float body, float length) {  // the crack, the push of air, and what comes back from afar
        wave w;
        mixInto(w, noise(3200, 0.1f, 0.0003f, 0.008f, 0.5f), 0, 1.1f);
        mixInto(w, noise(body * 5, length, 0.001f, length * 0.09f, 0.6f, body * 2), 0, 1.2f);
        mixInto(w, tone(body * 1.6f, length * 0.6f, length * 0.07f, body * 0.5f), 0, 0.5f);
        return withEchoes(w, 2.6f, 0.55f);
    };
    save("rifle", gun(120, 0.45f), kinds::shot);
    save("pistol", gun(190, 0.3f), kinds::shot);
    save("shotgun", gun(72, 0.9f), kinds::shot);
    wave load;  // out, in, and the bolt
    const auto clack = [&load](float at, float loudness, float pitch) {
        ring(load, at, loudness, {240 * pitch, 610 * pitch, 1130 * pitch, 1900 * pitch}, 0.03f);
        mixInto(load, noise(2300 * pitch, 0.05f, 0.001f, 0.006f), at, loudness);
    };
    clack(0, 0.6f, 1.1f), clack(0.42f, 0.8f, 0.8f), clack(0.72f, 0.7f, 1.2f), clack(0.82f, 1, 0.9f);
    save("reload", withEchoes(load, 1, 0.35f), kinds::handling);
    wave brass;
    for (const float at : {0.f, 0.11f, 0.17f, 0.2f}) ring(brass, at, 1 - at * 4, {2900, 4300, 6100}, 0.04f);
    save("case", brass, kinds::handling);

    wave wood, metal, glass, flesh;
    mixInto(wood, noise(1300, 0.08f, 0.0005f, 0.009f), 0, 1);
    ring(wood, 0, 1.1f, {190, 340, 590, 880}, 0.025f);
    save("hitWood", withEchoes(wood, 1, 0.3f), kinds::hit);
    mixInto(metal, noise(3800, 0.05f, 0.0005f, 0.005f), 0, 0.6f);
    ring(metal, 0, 1.4f, {830, 1370, 2240, 3460, 4900}, 0.14f);
    save("hitMetal", withEchoes(metal, 1.3f, 0.4f), kinds::hit);
    mixInto(glass, noise(5200, 0.06f, 0.0005f, 0.006f), 0, 0.8f);
    for (int i = 0; i < 9; ++i)
        ring(glass, i ? random(0.01f, 0.22f) : 0, i ? 0.4f : 1, {random(2300, 3000), random(3800, 4600), random(5600, 7000)}, 0.03f);
    save("hitGlass", withEchoes(glass, 1, 0.3f), kinds::hit);
    mixInto(flesh, tone(120, 0.12f, 0.02f, 60), 0, 1);
    mixInto(flesh, noise(600, 0.12f, 0.002f, 0.02f), 0, 0.9f);
    save("hitFlesh", flesh, kinds::hit);
    wave stone, earth;  // chips fly; a dull thud, and crumbs
    mixInto(stone, noise(2600, 0.08f, 0.0005f, 0.008f), 0, 1);
    mixInto(stone, tone(310, 0.06f, 0.009f, 190), 0, 0.6f);
    for (int chip = 0; chip < 5; ++chip)
        mixInto(stone, noise(random(2500, 5000), 0.03f, 0.0005f, 0.004f, 2), random(0.04f, 0.2f), random(0.1f, 0.3f));
    save("hitStone", withEchoes(stone, 1.2f, 0.35f), kinds::hit);
    mixInto(earth, tone(130, 0.12f, 0.02f, 70), 0, 0.7f);
    mixInto(earth, noise(700, 0.14f, 0.001f, 0.02f, 0.7f, 400), 0, 1);
    for (int crumb = 0; crumb < 8; ++crumb)
        mixInto(earth, noise(random(1500, 3500), 0.03f, 0.001f, 0.004f), random(0.05f, 0.22f), random(0.08f, 0.2f));
    save("hitEarth", earth, kinds::hit);
}

/// A breath of a soft chord. Each next one begins in the middle of the last, and together they hum evenly.
static void beams() {
    wave beam(samples(0.8f));
    for (std::size_t i = 0; i < beam.size(); ++i) {
        const float t = static_cast<float>(i) / rate, swell = std::sin(pi * t / 0.8f);
        float s = 0;
        for (const float hertz : {220.f, 330.f, 442.5f, 660.f, 882.5f}) s += std::sin(2 * pi * hertz * t) * 220 / hertz;
        beam[i] = s * swell * swell;
    }
    save("beam", beam, kinds::air);
}

static void blows() {
    wave blow;  // something hard and heavy that does not ring
    mixInto(blow, tone(150, 0.2f, 0.03f, 60), 0, 1.3f);
    mixInto(blow, noise(1100, 0.1f, 0.0008f, 0.012f), 0, 0.9f);
    ring(blow, 0, 0.4f, {310, 720}, 0.02f);
    save("blow", withEchoes(blow, 1, 0.3f), kinds::hit);
    save("swing", noise(500, 0.28f, 0.07f, 0.04f, 1.4f, 1500), kinds::swing);
}

/// Mallets over a soft bass, for the radio. What is no note is a rest.
static wave tune(float key, float beat, const std::string& melody, const std::string& bass) {
    wave w;
    for (std::size_t i = 0; i < melody.size(); ++i) {
        const float at = beat * (static_cast<float>(i) + (i % 2 ? 0.12f : 0));  // it swings a little
        if (isNote(melody[i])) {
            mixInto(w, tone(pitch(key, melody[i]), 1.2f, 0.16f), at, random(0.42f, 0.5f));
            mixInto(w, tone(pitch(key, melody[i]) * 3.93f, 0.15f, 0.015f), at, 0.07f);
        }
        if (const char low = bass[i % bass.size()]; isNote(low)) mixInto(w, tone(pitch(key, low) / 4, 1.5f, 0.3f), at, 0.6f);
        if (i % 4 == 2) mixInto(w, noise(6500, 0.08f, 0.002f, 0.012f), at, 0.1f);
    }
    return withEchoes(w, 2, 0.5f);
}

static void songs() {
    const std::string walk = "4.2.4.7.9.7.4.2.5.3.5.7.a.9.7.5.", home = "6.4.6.8.b.9.8.6.7...9.4.7.......";
    save("Upside Down",
            tune(261.63f, 0.17f, walk + home + walk + "6.8.b.8.6.4.3.1.0...4...0.......",
                    "0...4...0...4...3...7...3...7...4...8...4...8...0...4...0...4..."),
            kinds::song);
    save("Slow Lift",
            tune(220, 0.3f, "0.4.7.9.b.9.7.4.5.7.9.c.b.9.7...3.5.7.a.9.7.5.3.4...2...0.......", "0.......5.......3.......4......."),
            kinds::song);
}

/// A cough of gas, and the bolt.
static void silencedShots() {
    wave shot = noise(900, 0.16f, 0.002f, 0.02f, 0.6f, 350);
    mixInto(shot, noise(2600, 0.05f, 0.001f, 0.006f), 0, 0.5f);
    mixInto(shot, tone(150, 0.08f, 0.014f, 70), 0, 0.7f);
    ring(shot, 0.03f, 0.25f, {620, 1480, 2350}, 0.014f);
    save("silencedShot", withEchoes(shot, 0.8f, 0.25f), kinds::handling);
}

/// Of each two or three, since one hears them in a row.
static void blades() {
    for (int i = 1; i <= 3; ++i) {
        const std::string n = std::to_string(i);
        const float pitch = random(0.85f, 1.15f);
        // the edge sings in the air, the arm is a dull rush below
        wave swing = noise(420 * pitch, 0.32f, 0.1f, 0.035f, 2.2f, 1500 * pitch);
        mixInto(swing, noise(2600 * pitch, 0.24f, 0.09f, 0.02f, 5, 3900 * pitch), 0.02f, 0.35f);
        mixInto(swing, noise(170, 0.3f, 0.09f, 0.05f, 0.8f, 320), 0, 0.9f);
        save("bladeSwing" + n, swing, kinds::swing);

        wave clash;  // two bars of steel: a crack, and partials that beat against each other
        mixInto(clash, noise(4600, 0.06f, 0.0004f, 0.006f), 0, 1.1f);
        mixInto(clash, tone(190 * pitch, 0.12f, 0.02f, 110), 0, 0.8f);
        ring(clash, 0, 1.5f, {1130 * pitch, 1162 * pitch, 2480 * pitch, 3910 * pitch, 4020 * pitch, 6150 * pitch}, 0.22f);
        mixInto(clash, noise(5600, 0.22f, 0.02f, 0.05f, 4, 3800), 0.015f, 0.3f);
        save("bladeOnMetal" + n, withEchoes(clash, 1.4f, 0.45f), kinds::hit);

        wave flesh;  // cloth, then something soft and heavy
        mixInto(flesh, noise(2900 * pitch, 0.09f, 0.004f, 0.018f, 1.2f, 900), 0, 0.9f);
        mixInto(flesh, tone(118 * pitch, 0.2f, 0.035f, 52), 0.008f, 1.5f);
        mixInto(flesh, noise(620, 0.16f, 0.008f, 0.03f, 1, 260), 0.015f, 0.9f);
        save("bladeInFlesh" + n, withEchoes(flesh, 0.8f, 0.25f), kinds::hit);

        wave fist;  // a slap on top of a thump
        mixInto(fist, noise(1500 * pitch, 0.06f, 0.0006f, 0.009f), 0, 1);
        mixInto(fist, tone(140 * pitch, 0.18f, 0.026f, 62), 0, 1.5f);
        mixInto(fist, noise(420, 0.1f, 0.003f, 0.018f), 0.004f, 0.7f);
        save("punch" + n, withEchoes(fist, 0.8f, 0.25f), kinds::hit);
    }
    wave wood;  // it bites, and the whole board answers
    mixInto(wood, noise(1700, 0.07f, 0.0005f, 0.008f), 0, 1.2f);
    ring(wood, 0, 1.3f, {128, 231, 402, 655}, 0.045f);
    mixInto(wood, noise(2700, 0.16f, 0.02f, 0.03f, 3, 1500), 0.03f, 0.25f);
    save("bladeInWood", withEchoes(wood, 1, 0.35f), kinds::hit);
    wave stone;  // a spark, a scrape, and the blade still hums
    mixInto(stone, noise(3600, 0.05f, 0.0004f, 0.005f), 0, 1.3f);
    mixInto(stone, tone(160, 0.1f, 0.016f, 90), 0, 1);
    mixInto(stone, noise(4300, 0.2f, 0.01f, 0.045f, 2.5f, 2600), 0.01f, 0.5f);
    ring(stone, 0, 0.7f, {1840, 3320, 5010}, 0.12f);
    save("bladeOnStone", withEchoes(stone, 1.2f, 0.4f), kinds::hit);
    wave earth;
    mixInto(earth, tone(95, 0.18f, 0.03f, 48), 0, 1.4f);
    mixInto(earth, noise(760, 0.18f, 0.002f, 0.03f, 0.8f, 380), 0, 1);
    for (int i = 0; i < 10; ++i)
        mixInto(earth, noise(random(1800, 4200), 0.03f, 0.001f, 0.004f), random(0.03f, 0.2f), random(0.08f, 0.25f));
    save("bladeInEarth", earth, kinds::hit);
    wave caught;  // the shaft slaps into the palm
    mixInto(caught, noise(1300, 0.06f, 0.0006f, 0.008f), 0, 1);
    mixInto(caught, tone(210, 0.12f, 0.02f, 120), 0, 1);
    ring(caught, 0, 0.35f, {1180, 2510}, 0.1f);
    save("bladeCaught", withEchoes(caught, 0.8f, 0.25f), kinds::handling);
}

/// A motor turns over without end; what it does to start and to stop, a horn, and tyres that slide.
static void vehicles() {
    const auto motor = [](float t, float hertz) {
        float s = 0;
        for (int partial = 1; partial <= 9; ++partial)
            s += std::sin(2 * pi * hertz * static_cast<float>(partial) * t + static_cast<float>(partial * partial))
                    / static_cast<float>(partial);
        return s * (0.8f + 0.2f * std::sin(pi * hertz * t));  // each second stroke is a weaker one
    };
    wave engine(samples(2));  // whole strokes, so it loops as it is
    bandPass grit;
    for (std::size_t i = 0; i < engine.size(); ++i)
        engine[i] = motor(static_cast<float>(i) / rate, 42) + grit(random(-1, 1), 300, 0.7f) * 0.25f;
    save("engine", engine, kinds::hum, true);
    wave start(samples(1.1f)), end(samples(0.9f));
    for (std::size_t i = 0; i < start.size(); ++i) {
        const float t = static_cast<float>(i) / rate;
        start[i] = t < 0.5f ? motor(t, 17) * 0.6f * std::fabs(std::sin(2 * pi * 6 * t)) : motor(t, 42) * std::min(1.f, (1.1f - t) * 3);
    }
    for (std::size_t i = 0; i < end.size(); ++i) {
        const float t = static_cast<float>(i) / rate, left = 1 - t / 0.9f;
        end[i] = motor(t, 22 + 20 * left) * left * left;
    }
    save("engineStart", withEchoes(start, 1, 0.25f), kinds::hum);
    save("engineEnd", withEchoes(end, 1, 0.25f), kinds::idle);
    wave horn(samples(0.5f));
    for (std::size_t i = 0; i < horn.size(); ++i) {
        const float t = static_cast<float>(i) / rate, swell = std::min({t / 0.02f, (0.5f - t) / 0.06f, 1.f});
        for (const float hertz : {392.f, 494.f})
            for (int partial = 1; partial <= 6; ++partial)
                horn[i] += std::sin(2 * pi * hertz * static_cast<float>(partial) * t) / static_cast<float>(partial) * swell;
    }
    save("horn", withEchoes(horn, 1.6f, 0.35f), kinds::warning);
    wave skid(samples(2.4f));
    bandPass high, low;
    for (std::size_t i = 0; i < skid.size(); ++i) {
        const float t = static_cast<float>(i) / rate, n = random(-1, 1);
        skid[i] = high(n, 1250 + 90 * std::sin(t * 23), 9) + low(n, 640, 2) * 0.6f;
    }
    save("skid", looped(skid, 0.4f), kinds::warning, true);
    wave crash;
    mixInto(crash, tone(90, 0.3f, 0.05f, 45), 0, 1.4f);
    mixInto(crash, noise(1800, 0.25f, 0.001f, 0.03f), 0, 1);
    ring(crash, 0.01f, 1, {170, 410, 730, 1240}, 0.07f);
    for (int i = 0; i < 6; ++i) ring(crash, random(0.05f, 0.3f), 0.3f, {random(1500, 2600), random(3000, 4400)}, 0.03f);
    save("crash", withEchoes(crash, 1.5f, 0.4f), kinds::breaking);
}

/// An instrument with strings, from one C to the next, and what a lock says to a right and to a wrong code.
static void riddles() {
    const struct {
        const char* name;
        float hertz;
    } notes[] = {{"noteC", 261.6f}, {"noteD", 293.7f}, {"noteE", 329.6f}, {"noteF", 349.2f}, {"noteG", 392}, {"noteA", 440},
            {"noteB", 493.9f}, {"noteHighC", 523.3f}};

    for (const auto& [name, hertz] : notes) save(name, withEchoes(pluckedString(hertz), 1, 0.25f), kinds::note);
    wave right;
    mixInto(right, tone(660, 0.3f, 0.07f), 0, 0.6f);
    mixInto(right, tone(990, 0.4f, 0.09f), 0.11f, 0.6f);
    save("right", right, kinds::signal);
    wave wrong(samples(0.32f));
    for (std::size_t i = 0; i < wrong.size(); ++i) {
        const float t = static_cast<float>(i) / rate, swell = std::min({t / 0.01f, (0.32f - t) / 0.03f, 1.f});
        for (int partial = 1; partial <= 7; partial += 2)
            wrong[i] += std::sin(2 * pi * 260 * static_cast<float>(partial) * t) / static_cast<float>(partial) * swell;
    }
    save("wrong", wrong, kinds::hum);
    wave won;  // up the chord, and it stays there
    float at = 0;
    for (const float hertz : {392.f, 523.25f, 659.26f, 783.99f, 1046.5f}) mixInto(won, pluckedString(hertz), at, 0.6f + at), at += 0.13f;
    save("won", withEchoes(won, 2, 0.4f), kinds::signal);
}

int main(int count, char** words) {
    if (count != 2) return std::fputs("makeSounds FOLDER\n", stderr), 2;
    folder = words[1];
    steps();
    controls();
    doors();
    surroundings();
    breaking();
    songs();
    shots();
    beams();
    silencedShots();
    blows();
    blades();
    vehicles();
    riddles();
    bodies();
    holsters();
    flames();
    makeMusic(folder);
    return allAlike ? 0 : 1;
}
