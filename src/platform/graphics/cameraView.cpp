#include "platform/graphics/inside/picture.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/surroundings.h"
#include "platform/graphics/worldText.h"
#include "platform/input/devices.h"
#include "platform/storage/files.h"

// What one camera sees: things, lights and sky.

void pictureSystem::add(std::vector<meshDraw>& to, const batches::batch& b, visibleSpace::part seen) {
    // Those just out of sight cost the card less than it costs to pick out and send the others.
    if (b.joined) return to.push_back({&b, -1, 1});
    const bool isOneLayer = b.everyLayer, areMost = static_cast<int>(meshes.visible().size()) * 4 > b.size() * 3;
    if (seen == visibleSpace::part::all || (areMost && isOneLayer)) return to.push_back({&b, -1, b.size()});
    to.push_back({&b, static_cast<int>(objects_.size()), static_cast<int>(meshes.visible().size())});
    for (int i : meshes.visible()) objects_.push_back(b.objects[i]);
}

/// All that may come into view later on: what is there, and what shaders say themselves.
static void prepareShaders(const std::vector<const batches::batch*>& meshes, const memberList<renderer>& sprites, const auto& signs) {
    [[maybe_unused]] static const bool once = [] {
        for (const std::string& file : filesIn(dataFolder() + "/shaders")) if (file.ends_with(".glsl")) shaderOnCard::of(*shaderNamed(file.substr(0, file.size() - 5)));
        return true;
    }();
    const auto shaderOf = [](const ref<material>& look) { return look && look->shader() ? &shaderOnCard::of(*look->shader()) : nullptr; };
    for (const batches::batch* b : meshes) {
        shaderOnCard* how = shaderOf(b->look);
        if (!how) continue;
        const bool canRest = !b->joints && !how->transparent;      // and be joined with others then
        how->prepare(b->joints ? drawnAs::joints : drawnAs::mesh);
        if (canRest) how->prepare(drawnAs::joined);
        if (b->casts && !how->transparent) how->prepare(b->joints ? drawnAs::jointShadow : drawnAs::shadow);
        if (b->casts && canRest) how->prepare(drawnAs::joinedShadow);
        if (how->outlined) how->prepare(b->joints ? drawnAs::jointOutline : drawnAs::outline);
    }
    const auto prepareSprite = [&](const renderer& r) { if (shaderOnCard* how = shaderOf(r.materialOf(0))) how->prepare(drawnAs::sprite); };
    for (const renderer& r : sprites) prepareSprite(r);
    for (const auto& s : signs) prepareSprite(*s.who);
}

void pictureSystem::look(const camera& c) {
    const matrix4 toClip = c.projection() * c.view();
    collect(c, toClip);
    setScene(c, toClip);
    lookFromSun(c);
}

/// All that the camera sees: solid parts batch by batch, the rest sorted from far to near.
void pictureSystem::collect(const camera& c, const matrix4& toClip) {
    solid_.clear(), outlined_.clear(), sorted_.clear(), objects_.clear(), spriteList_.clear();
    if (orderOf_ != meshes.changes()) {
        orderOf_ = meshes.changes();
        order_.clear();
        for (const auto& b : meshes.all()) if (b->size()) order_.push_back(b.get());
        if (cardIsThere()) {
            std::sort(order_.begin(), order_.end(), [](auto* a, auto* b) { return std::pair(a->look.id.slot, a->shape.id.slot) < std::pair(b->look.id.slot, b->shape.id.slot); });
            prepareShaders(order_, sprites, signs);
        }
    }
    const transform& place = c.object().transform;
    const vector3 eye = place.position(), forward = place.forward();
    const visibleSpace space(toClip);
    const layerMask layers = c.drawnLayers();
    meshes.lookFrom(space, layers);
    for (const batches::batch* b : order_) {
        const auto seen = meshes.look(*b);
        if (seen == visibleSpace::part::none || !cardIsThere() || !b->hasShape()) continue;
        const material* look = b->look.get();
        const shaderOnCard* how = look && look->shader() ? &shaderOnCard::of(*look->shader()) : nullptr;
        if (!how || !how->transparent) {
            add(how && how->outlined ? outlined_ : solid_, *b, seen);
            continue;
        }
        const auto sort = [&](int i) {
            sorted_.push_back({meshes.owner(b->owners[i]).sortingOrder, dot(b->boxes.at(i).center - eye, forward), b, i});
        };
        if (seen == visibleSpace::part::all) for (int i = 0; i < b->size(); ++i) sort(i);
        else for (int i : meshes.visible()) sort(i);
    }

    spriteList_.eye = eye, spriteList_.forward = forward, spriteList_.right = place.right(), spriteList_.up = place.up();
    spriteList_.space = &space;
    spriteList_.closeness = c.orthographic ? 1000 : 60 / c.fieldOfView;
    const auto isInView = [&](const bounds& box) { return space.sees(box) != visibleSpace::part::none; };
    const auto isOnLayer = [&](const renderer& r) { return layers.has(r.object().layer()); };
    const auto show = [&](renderer& r, const bounds& box) {
        r.seenIn_ = gameTime().frame;
        if (cardIsThere()) sorted_.push_back({r.sortingOrder, dot(box.center - eye, forward), nullptr, 0, &r});
    };
    for (const auto& moved : world().takeMoved(signWatch))
        if (moved) for (component* c : moved->object().components()) if (auto* text = dynamic_cast<worldText*>(c)) text->changed();
    for (renderer& r : sprites) if (isOnLayer(r)) if (const bounds box = r.box(); isInView(box)) show(r, box);
    for (const sign& s : signs) if (isInView(s.box) && isOnLayer(*s.who)) show(*s.who, s.box);
    std::sort(sorted_.begin(), sorted_.end(), [](const sortedThing& a, const sortedThing& b) { return a.order != b.order ? a.order < b.order : a.distance > b.distance; });
    for (sortedThing& t : sorted_) if (!t.of) {    // so they lie as they are drawn
        t.index = spriteList_.begin(*t.sprites);
        t.sprites->addSprites(spriteList_);
    }
    std::erase_if(sorted_, [this](const sortedThing& t) { return !t.of && !spriteList_.runs[t.index].count; });
    spriteList_.space = nullptr;
    spriteList_.fadeCoveredHeadlines();
}

/// Lights, sky and the camera itself, for all shaders.
void pictureSystem::setScene(const camera& c, const matrix4& toClip) {
    static const surroundings usual;
    const bool apart = c.seesOnlyThingsApart();
    const surroundings& s = apart || surroundingsHere.empty() ? usual : *surroundingsHere.last();
    const transform& place = c.object().transform;
    const matrix4 lens = c.projection();
    scenery& to = scenery_;
    to.toClip = toClip;
    to.eye = toFour(place.position(), static_cast<float>(std::fmod(gameTime().time, 3600)));
    to.eyeRight = toFour(place.right() / std::max(std::fabs(lens.m[0]), 1e-6f), s.ambient);
    to.eyeUp = toFour(place.up() / std::max(std::fabs(lens.m[5]), 1e-6f));
    to.eyeForward = toFour(place.forward());
    to.skyAbove = toFour(s.skyAbove, 0), to.skyHorizon = toFour(s.skyAtHorizon, 0), to.ground = toFour(s.ground, 0);
    to.haze = toFour(s.haze, s.hazeStart);
    to.measures = {0, 0, s.hazeEnd > s.hazeStart ? 1 / (s.hazeEnd - s.hazeStart) : 0, 0};

    const auto bright = [](color l, float strength, float w) {
        const auto linear = [](float v) { return v * v * (v * 0.305306f + 0.682171f) + v * 0.012523f; };  // a cubic, like toLight in frame/surface.glsl
        return scenery::four{linear(l.r) * strength, linear(l.g) * strength, linear(l.b) * strength, w};
    };
    const lightSource* sun = nullptr;
    struct near { float distance; const lightSource* light; };
    static std::vector<near> lamps;
    lamps.clear();
    if (!apart) for (const lightSource& l : lights) {
        if (l.kind == lightSource::lightKind::sun) sun = sun ? sun : &l;
        else if (l.intensity > 0 && l.range > 0) {
            constexpr float ahead = 0.8f;     // there one sees from afar what it shines on; behind, only beside the eye
            const vector3 away = l.object().transform.position() - place.position();
            lamps.push_back({length(away) - ahead * dot(away, place.forward()) - l.range, &l});
        }
    }
    const bool daylight = apart || (!sun && surroundingsHere.empty());
    const vector3 way = sun ? sun->object().transform.forward() : normalized(vector3{0.35f, -1, 0.55f});
    to.sunWay = toFour(-way, !apart && (daylight || (sun && sun->castsShadows)) ? 1.f : 0.f);
    to.sunLight = sun ? bright(sun->color, sun->intensity * 0.85f, 0) : daylight ? bright({1, 0.96f, 0.88f, 1}, 0.85f, 0) : scenery::four{};

    std::sort(lamps.begin(), lamps.end(), [](const near& a, const near& b) { return a.distance < b.distance; });
    const int all = static_cast<int>(lamps.size()), most = isTouchPlatform() ? scenery::mostLamps / 2 : scenery::mostLamps, count = std::min(all, most);
    // The farther half of them fades toward the first that has no place, so that none goes on or off at once.
    const auto strength = [&](int i) {
        if (all <= most) return 1.f;
        const float end = lamps[most].distance;
        return clamp01((end - lamps[i].distance) / std::max(end - lamps[most / 2].distance, 0.01f));
    };
    to.measures.w = static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        const lightSource& l = *lamps[i].light;
        const bool spot = l.kind == lightSource::lightKind::spot;
        const float opening = spot ? std::cos(clamp(l.spotAngle, 1, 179) * degreesToRadians / 2) : -2;
        to.lamps[i] = {toFour(l.object().transform.position(), l.range), bright(l.color, l.intensity * strength(i), opening), toFour(l.object().transform.forward())};
    }
}
