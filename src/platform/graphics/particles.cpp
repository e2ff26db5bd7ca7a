/*
 * Simulates particles on the processor and turns them into quads that face the viewer. advance()
 * passes the frame time to simulate(), in slices when collisions are on; simulate() ages and moves
 * the living, collects hits in hits_ and then emits new ones through emitOne(). The hits wait
 * there until advance() hands them to notify(). play(), stop() and clear() set the state that
 * simulate() reads and carry the call down the object tree. Positions and velocities in particles_
 * are in world space with inWorld, otherwise in the object's, so box() and addQuads() convert
 * them.
 */
#include "platform/graphics/particles.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

/// Without a list: hits play their sparks many times a frame.
template <class F>
static void forEachInTree(const sceneObject& o, const F& act) {
    for (component* c : o.components())
        if (auto* p = dynamic_cast<particles*>(c)) act(*p);
    // An inactive child is skipped together with everything below it.
    for (const transform* child : o.transform.children())
        if (child->object().isActive()) forEachInTree(child->object(), act);
}

void particles::play() {
    // The comma keeps both resets under the condition: playing again in the middle of a round
    // neither restarts it nor repeats the burst.
    if (!emitting_) roundTime_ = toEmit_ = 0, burstDone_ = false;
    emitting_ = true;
    // Each play() walks its own subtree again. As emitting_ is set before the walk, those already
    // reached are passed over.
    forEachInTree(object(), [this](particles& p) {
        if (&p != this && !p.emitting_) p.play();
    });
}

void particles::stop() {
    emitting_ = false;
    forEachInTree(object(), [this](particles& p) {
        if (&p != this && p.emitting_) p.stop();
    });
}

void particles::clear() {
    particles_.clear();
    forEachInTree(object(), [this](particles& p) {
        if (&p != this && !p.particles_.empty()) p.clear();
    });
}

int particles::aliveCount() const { return static_cast<int>(particles_.size()); }

void particles::switchedOn() {
    renderer::switchedOn();
    // Unlike play() this starts only this component. Since switchedOff() clears emitting_, a
    // reused object begins a fresh round here.
    if (playsAtOnce && !emitting_) roundTime_ = toEmit_ = 0, burstDone_ = false, emitting_ = true;
}

void particles::switchedOff() {
    renderer::switchedOff();
    emitting_ = false;
    particles_.clear();
    // Hits not yet told are dropped with the particles.
    hits_.clear();
}

void particles::emitOne() {
    if (aliveCount() >= most) return;
    const auto randomFactor = [](float share) { return 1 + randomFloat(-share, share); };
    vector3 direction = vector3::forward, position;
    if (shape == shapes::sphere) {
        position = randomInUnitSphere() * radius;
        // The exact centre has no direction to normalize, so it goes up instead.
        direction = position == vector3::zero ? vector3::up : normalized(position);
    } else if (shape == shapes::box)
        position = vector3{randomFloat(-radius, radius), randomFloat(-radius, radius), randomFloat(-radius, radius)};
    else {
        const vector2 c = randomInUnitCircle();
        position = {c.x * radius, c.y * radius, 0};
        // The offset from the axis also sets the tilt: with angle 20 the slope is about 0.36, so a
        // particle from the rim at c = (1, 0) leaves along (0.36, 0, 1), 20 degrees off the axis,
        // and one from the middle goes straight. The clamp stays below 90 degrees, where the
        // tangent has no bound.
        const float slope = std::tan(clamp(angle, 0, 89) * degreesToRadians);
        direction = normalized(vector3{c.x * slope, c.y * slope, 1});
    }
    vector3 velocity = direction * startSpeed * randomFactor(speedSpread);
    if (inWorld) {
        velocity = object().transform.directionToWorld(velocity);
        position = object().transform.pointToWorld(position);
    }
    // The minimum life keeps the division by it in addQuads() valid even when lifetime is 0.
    particles_.push_back({position, velocity, 0, std::max(lifetime * randomFactor(lifetimeSpread), 0.01f), randomFactor(0.2f)});
}

/// Hits are reported at a fixed interval: whoever counts them, as flames do, gets as many at any frame rate.
void particles::advance(float seconds) {
    constexpr float interval = 0.02f;
    if (!collides) return simulate(seconds);
    // Checked again for each slice, because a callback from notify() may have switched this off.
    // With 0.015 s already gathered, a frame of 0.03 s runs as 0.005, 0.02 and 0.005 s and
    // notifies after the first two; the rest stays in sinceNotified_.
    while (seconds > 0 && isEnabled() && object().isActiveInScene()) {
        const float stepTime = std::min(seconds, interval - sinceNotified_);
        seconds -= stepTime;
        simulate(stepTime);
        // The tolerance absorbs rounding, as the sum of the slices may end a hair below the
        // interval.
        if ((sinceNotified_ += stepTime) < interval * 0.999f) continue;
        sinceNotified_ = 0;
        for (particleHits& h : std::exchange(hits_, {})) notify(h);  // only now, since whoever hears of them may clear these
    }
}

void particles::simulate(float seconds) {
    if (seconds <= 0) return;
    const vector3 acceleration = worldGravity() * gravity,
                  particleAcceleration = inWorld ? acceleration : object().transform.directionToLocal(acceleration);
    // Held at 0 so that strong drag stops a particle rather than reversing it: drag 60 over 0.02 s
    // would otherwise give -0.2.
    const float damping = std::max(0.f, 1 - drag * seconds);
    for (std::size_t i = 0; i < particles_.size();) {
        particle& s = particles_[i];
        if ((s.age += seconds) >= s.life) {
            // The last particle fills the gap, and i stays put so that this one, not yet aged in
            // this step, is handled next. The order in particles_ therefore changes.
            s = particles_.back();
            particles_.pop_back();
            continue;
        }
        s.velocity = (s.velocity + particleAcceleration * seconds) * damping;
        const vector3 step = s.velocity * seconds;
        if (collides && inWorld && step != vector3::zero) {
            rayHit hit;
            if (findSolid(s.position, step, hit, length(step))) {
                // Only consecutive hits on the same collider share an entry: A, A, B, A gives
                // three.
                if (hits_.empty() || !(hits_.back().hitCollider == hit.collider))
                    hits_.push_back({&hit.collider->object(), hit.collider, {}});
                hits_.back().points.push_back(hit.point);
                // A bounce keeps 40 percent of the speed; the particle stays where it is for this
                // step and moves on in the next.
                s.velocity = reflected(s.velocity, hit.normal) * 0.4f;
                ++i;
                continue;
            }
        }
        s.position += step;
        ++i;
    }
    if (emitting_) {
        hasPlayed_ = true;
        if (!std::exchange(burstDone_, true))
            for (int i = 0; i < std::min(burst, most); ++i) emitOne();
        // Without loop, only the time left in the round counts: at rate 20 a step of 0.1 s brings
        // 2 particles, but 1 if just 0.05 s remain.
        const float newlyDue = rate * std::min(seconds, loop ? seconds : std::max(duration - roundTime_, 0.f));
        // Fractions carry over: rate 20 in steps of 0.02 s adds 0.4 each, so the third step emits
        // one and keeps 0.2. The cap at most limits the loop below after a long frame.
        if (newlyDue > 0) toEmit_ = std::min(toEmit_ + newlyDue, static_cast<float>(std::max(most, 0)));
        for (; toEmit_ >= 1; toEmit_ -= 1) emitOne();
        roundTime_ += seconds;
        if (roundTime_ >= duration) {
            // Subtracting keeps the overshoot, so rounds don't drift: 1.01 s of a 1 s round starts
            // the next at 0.01. Its burst follows in the next step.
            if (loop) roundTime_ -= duration, burstDone_ = false;
            else emitting_ = false;
        }
    } else if (destroysObject && hasPlayed_ && particles_.empty()) {
        // The object goes only when the particles below it have finished too; hasPlayed_ keeps one
        // that has not yet emitted from destroying it at once.
        for (const auto& p : object().allBelow<particles>())
            if (p->isPlaying()) return;
        world().destroy(&object());
    }
}

void particles::notify(particleHits& hits) {
    if (hits.hitObject) callBack(*hits.hitObject, callbackKind::particlesHit, &hits);
    callBack(object(), callbackKind::particlesHit, &hits);
}

bounds particles::box() const {
    const auto& ownTransform = object().transform;
    bounds b{ownTransform.position(), {}};
    for (const particle& s : particles_) b.include(inWorld ? s.position : ownTransform.pointToWorld(s.position));
    // Widens the box from particle centres to their quads; the size factor reaches 1.2, so an
    // unstretched corner lies at most about 0.85 sizes from its centre.
    b.halfSize += vector3::one * std::max(startSize, endSize) * sizeMultiplier * 1.5f;
    return b;
}

ref<material> particles::defaultMaterial(int) const {
    static const ref<material> soft = makeMaterial(shaderNamed("particle"));
    return soft;
}

void particles::addQuads(billboards& quads) const {
    const auto& ownTransform = object().transform;
    const ::color tint = color;
    for (const particle& s : particles_) {
        const float lifeFraction = s.age / s.life, halfSize = lerp(startSize, endSize, lifeFraction) * sizeMultiplier * s.sizeFactor / 2;
        const ::color c = lerp(startColor, endColor, lifeFraction);
        const vector3 position = inWorld ? s.position : ownTransform.pointToWorld(s.position);
        vector3 right = quads.right * halfSize, up = quads.up * halfSize;
        if (stretch > 0) {
            // Only the part of the velocity across the view makes a streak. At 4 m/s across,
            // stretch 0.05 and half size 0.05, the half length is 0.05 + 0.1 = 0.15. Flying almost
            // straight along the view leaves no direction, and the quad stays square.
            const vector3 velocity = inWorld ? s.velocity : ownTransform.directionToWorld(s.velocity),
                          streak = velocity - quads.forward * dot(velocity, quads.forward);
            if (const float l = length(streak); l > 1e-4f)
                up = streak / l * (halfSize + l * stretch / 2), right = normalized(cross(streak, quads.forward)) * halfSize;
        }
        quads.addQuad(position - right - up, position - right + up, position + right + up, position + right - up, {0, 0}, {1, 1}, c * tint);
    }
}
