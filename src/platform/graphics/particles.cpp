#include "platform/graphics/particles.h"
#include "platform/graphics/inside/picture.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

/// Without a list: hits play their sparks many times a frame.
template <class F> static void withAllBelow(const sceneObject& o, const F& act) {
    for (component* c : o.components()) if (auto* p = dynamic_cast<particles*>(c)) act(*p);
    for (const transform* child : o.transform.children()) if (child->object().isActive()) withAllBelow(child->object(), act);
}

void particles::play() {
    if (!playing_) age_ = owed_ = 0, burstDone_ = false;
    playing_ = true;
    withAllBelow(object(), [this](particles& p) { if (&p != this && !p.playing_) p.play(); });
}
void particles::stop() {
    playing_ = false;
    withAllBelow(object(), [this](particles& p) { if (&p != this && p.playing_) p.stop(); });
}
void particles::clear() {
    specks_.clear();
    withAllBelow(object(), [this](particles& p) { if (&p != this && !p.specks_.empty()) p.clear(); });
}
int particles::alive() const { return static_cast<int>(specks_.size()); }
void particles::switchedOn() {
    renderer::switchedOn();
    if (playsAtOnce && !playing_) age_ = owed_ = 0, burstDone_ = false, playing_ = true;
}
void particles::switchedOff() {
    renderer::switchedOff();
    playing_ = false;
    specks_.clear();
    hits_.clear();
}

void particles::emit() {
    if (alive() >= most) return;
    const auto spread = [](float share) { return 1 + randomFloat(-share, share); };
    vector3 way = vector3::forward, from;
    if (shape == shapes::sphere) {
        from = randomInUnitSphere() * radius;
        way = from == vector3::zero ? vector3::up : normalized(from);
    } else if (shape == shapes::box) from = vector3{randomFloat(-radius, radius), randomFloat(-radius, radius), randomFloat(-radius, radius)};
    else {
        const vector2 c = randomInUnitCircle();
        from = {c.x * radius, c.y * radius, 0};
        const float open = std::tan(clamp(angle, 0, 89) * degreesToRadians);
        way = normalized(vector3{c.x * open, c.y * open, 1});
    }
    vector3 velocity = way * startSpeed * spread(speedSpread);
    if (inWorld) {
        velocity = object().transform.directionToWorld(velocity);
        from = object().transform.pointToWorld(from);
    }
    specks_.push_back({from, velocity, 0, std::max(lifetime * spread(lifetimeSpread), 0.01f), spread(0.2f)});
}

/// What hits does so in turns of equal length: whoever counts the hits, as flames do, hears as many at any frame rate.
void particles::advance(float seconds) {
    constexpr float turn = 0.02f;
    if (!collides) return fly(seconds);
    while (seconds > 0 && isEnabled() && object().isActiveInScene()) {
        const float part = std::min(seconds, turn - sinceTold_);
        seconds -= part;
        fly(part);
        if ((sinceTold_ += part) < turn * 0.999f) continue;
        sinceTold_ = 0;
        for (particleHits& h : std::exchange(hits_, {})) tell(h);      // only now, since whoever hears of them may clear these
    }
}
void particles::fly(float seconds) {
    if (seconds <= 0) return;
    const vector3 pull = worldGravity() * gravity, own = inWorld ? pull : object().transform.directionToLocal(pull);
    const float kept = std::max(0.f, 1 - drag * seconds);
    for (std::size_t i = 0; i < specks_.size();) {
        speck& s = specks_[i];
        if ((s.age += seconds) >= s.life) {
            s = specks_.back();
            specks_.pop_back();
            continue;
        }
        s.velocity = (s.velocity + own * seconds) * kept;
        const vector3 step = s.velocity * seconds;
        if (collides && inWorld && step != vector3::zero) {
            rayHit hit;
            if (findSolid(s.position, step, hit, length(step))) {
                if (hits_.empty() || !(hits_.back().with == hit.collider)) hits_.push_back({&hit.collider->object(), hit.collider, {}});
                hits_.back().points.push_back(hit.point);
                s.velocity = reflected(s.velocity, hit.normal) * 0.4f;
                ++i;
                continue;
            }
        }
        s.position += step;
        ++i;
    }
    if (playing_) {
        hasPlayed_ = true;
        if (!std::exchange(burstDone_, true)) for (int i = 0; i < std::min(burst, most); ++i) emit();
        const float due = rate * std::min(seconds, loop ? seconds : std::max(duration - age_, 0.f));
        if (due > 0) owed_ = std::min(owed_ + due, static_cast<float>(std::max(most, 0)));
        for (; owed_ >= 1; owed_ -= 1) emit();
        age_ += seconds;
        if (age_ >= duration) {
            if (loop) age_ -= duration, burstDone_ = false;
            else playing_ = false;
        }
    } else if (destroysObject && hasPlayed_ && specks_.empty()) {
        for (const auto& p : object().allBelow<particles>()) if (p->isPlaying()) return;
        world().destroy(&object());
    }
}
void particles::tell(particleHits& hits) {
    if (hits.other) callBack(*hits.other, callback::particlesHit, &hits);
    callBack(object(), callback::particlesHit, &hits);
}

bounds particles::box() const {
    const auto& own = object().transform;
    bounds b{own.position(), {}};
    for (const speck& s : specks_) b.include(inWorld ? s.position : own.pointToWorld(s.position));
    b.halfSize += vector3::one * std::max(startSize, endSize) * sizeMultiplier * 1.5f;
    return b;
}
ref<material> particles::usualMaterial(int) const {
    static const ref<material> soft = makeMaterial(shaderNamed("particle"));
    return soft;
}
void particles::addSprites(spriteList& to) const {
    const auto& own = object().transform;
    const ::color tint = color;
    for (const speck& s : specks_) {
        const float age = s.age / s.life, half = lerp(startSize, endSize, age) * sizeMultiplier * s.size / 2;
        const ::color c = lerp(startColor, endColor, age);
        const vector3 at = inWorld ? s.position : own.pointToWorld(s.position);
        vector3 right = to.right * half, up = to.up * half;
        if (stretch > 0) {
            const vector3 way = inWorld ? s.velocity : own.directionToWorld(s.velocity), along = way - to.forward * dot(way, to.forward);
            if (const float l = length(along); l > 1e-4f) up = along / l * (half + l * stretch / 2), right = normalized(cross(along, to.forward)) * half;
        }
        to.quad(at - right - up, at - right + up, at + right + up, at + right - up, {0, 0}, {1, 1}, c * tint);
    }
}
