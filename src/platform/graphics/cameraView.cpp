/*
 * Works out what one camera draws, before any drawing is done. `prepareView` first lets
 * `collectVisible` cull the batches and sort the finds into opaque, outlined and transparent
 * lists, then fills the block of values that the shaders share. The lists point into `instances_`
 * by index, so entries may only be appended to it once a draw refers to it. Without a GL context
 * the culling still runs, but nothing enters the draw lists.
 */
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/lightSource.h"
#include "platform/graphics/surroundings.h"
#include "platform/graphics/worldText.h"
#include "platform/input/devices.h"
#include "platform/storage/files.h"

// What one camera sees: things, lights and sky.

void renderSystem::addDraw(std::vector<meshDraw>& draws, const batches::batch& b, frustum::overlap overlap) {
    // A joined mesh is drawn whole, others if most is visible: a list would cost more.
    if (b.joinedMesh) return draws.push_back({&b, -1, 1});
    // More than three quarters must be visible: of 100 objects 76 are enough (304 > 300), while 75
    // are not. Without a common layer the batch is not drawn whole on this ground, as some may be
    // absent because of their layer and would then show up.
    const bool areOnOneLayer = b.layerIntersection,
               areMostVisible = static_cast<int>(sceneBatches.visibleInBatch().size()) * 4 > b.size() * 3;
    // A first instance of -1 tells `drawMesh` to take the batch's own buffer instead of the shared
    // one.
    if (overlap == frustum::overlap::all || (areMostVisible && areOnOneLayer)) return draws.push_back({&b, -1, b.size()});
    // The start index is read before the instances are appended, so it is the place of the first
    // one.
    draws.push_back({&b, static_cast<int>(instances_.size()), static_cast<int>(sceneBatches.visibleInBatch().size())});
    for (int i : sceneBatches.visibleInBatch()) instances_.push_back(b.instances[i]);
}

/// Compiles beforehand all that may come into view later on.
static void prepareShaders(const std::vector<const batches::batch*>& meshes, const componentList<renderer>& sprites, const auto& texts) {
    // Runs at the first call only and covers each shader file in the folder, whether or not a
    // batch uses it. Cutting 5 characters removes the ending: "sky.glsl" becomes "sky".
    [[maybe_unused]] static const bool once = [] {
        for (const std::string& file : filesIn(dataFolder() + "/shaders"))
            if (file.ends_with(".glsl")) gpuShader::of(*shaderNamed(file.substr(0, file.size() - 5)));
        return true;
    }();
    // Gives null for a missing material or shader, and such meshes and sprites are passed over
    // below.
    const auto shaderOf = [](const ref<material>& mat) { return mat && mat->shader() ? &gpuShader::of(*mat->shader()) : nullptr; };
    for (const batches::batch* b : meshes) {
        gpuShader* meshShader = shaderOf(b->batchMaterial);
        if (!meshShader) continue;
        // The variants compiled here mirror the choices in `variantOf`, so a new case there needs
        // its counterpart here.
        const bool canBeJoined = !b->isSkinned && !meshShader->transparent;
        meshShader->compile(b->isSkinned ? shaderVariant::skinned : shaderVariant::mesh);
        if (canBeJoined) meshShader->compile(shaderVariant::joined);
        // Transparent meshes are left out because `drawMesh` skips them in the shadow pass.
        if (b->castsShadow && !meshShader->transparent)
            meshShader->compile(b->isSkinned ? shaderVariant::skinnedShadow : shaderVariant::shadow);
        if (b->castsShadow && canBeJoined) meshShader->compile(shaderVariant::joinedShadow);
        if (meshShader->outlined) meshShader->compile(b->isSkinned ? shaderVariant::skinnedOutline : shaderVariant::outline);
    }
    const auto prepareSprite = [&](const renderer& r) {
        if (gpuShader* spriteShader = shaderOf(r.materialOf(0))) spriteShader->compile(shaderVariant::billboards);
    };
    for (const renderer& r : sprites) prepareSprite(r);
    for (const auto& s : texts) prepareSprite(*s.text);
}

// `setSceneUniforms` writes `measures` anew with a width and height of zero, so the viewport size
// can only be filled in after this has run.
void renderSystem::prepareView(const camera& c) {
    const matrix4 toClip = c.projection() * c.view();
    collectVisible(c, toClip);
    setSceneUniforms(c, toClip);
    addSunView(c);
}

/// All that the camera sees: solid parts batch by batch, the rest sorted from far to near.
void renderSystem::collectVisible(const camera& c, const matrix4& toClip) {
    // All lists belong to a single camera and start empty each time; `batchesByMaterial_` is kept,
    // since it does not depend on the camera.
    opaque_.clear(), outlined_.clear(), transparentDraws_.clear(), instances_.clear(), cameraQuads_.clear();
    // The kept list holds plain pointers, so the version must change whenever a batch is added or
    // goes away.
    if (sortedBatchesVersion_ != sceneBatches.batchListVersion()) {
        sortedBatchesVersion_ = sceneBatches.batchListVersion();
        batchesByMaterial_.clear();
        for (const auto& b : sceneBatches.all())
            if (b->size()) batchesByMaterial_.push_back(b.get());
        if (hasGlContext()) {
            // Neighbours with the same material let `drawMesh` skip binding it again; within a
            // material the meshes are grouped too.
            std::sort(batchesByMaterial_.begin(), batchesByMaterial_.end(), [](auto* a, auto* b) {
                return std::pair(a->batchMaterial.id.slot, a->batchMesh.id.slot)
                        < std::pair(b->batchMaterial.id.slot, b->batchMesh.id.slot);
            });
            prepareShaders(batchesByMaterial_, meshlessRenderers, texts);
        }
    }
    const transform& pose = c.object().transform;
    const vector3 eye = pose.position(), forward = pose.forward();
    const frustum viewFrustum(toClip);
    const layerMask layers = c.drawnLayers();
    // Has to come before the `cull` calls, which test against this view.
    sceneBatches.addView(viewFrustum, layers);
    for (const batches::batch* b : batchesByMaterial_) {
        // The indices that `visibleInBatch` gives belong to the batch culled last, so they must be
        // used up before the next turn of the loop.
        const auto overlap = sceneBatches.cull(*b);
        if (overlap == frustum::overlap::none || !hasGlContext() || !b->hasMesh()) continue;
        const material* mat = b->batchMaterial.get();
        const gpuShader* compiledShader = mat && mat->shader() ? &gpuShader::of(*mat->shader()) : nullptr;
        // A batch without material or shader counts as solid; `drawMesh` gives it a standard one.
        if (!compiledShader || !compiledShader->transparent) {
            addDraw(compiledShader && compiledShader->outlined ? outlined_ : opaque_, *b, overlap);
            continue;
        }
        // The distance is measured along the view direction, not straight to the eye: a thing 10
        // ahead and 5 to the side counts as 10. Each instance gets its own entry, so that objects
        // of different batches can be sorted among each other.
        const auto addTransparent = [&](int i) {
            transparentDraws_.push_back({sceneBatches.rendererOf(b->entryIndices[i]).sortingOrder,
                    dot(b->boxes.at(i).center - eye, forward), b, i});
        };
        if (overlap == frustum::overlap::all)
            for (int i = 0; i < b->size(); ++i) addTransparent(i);
        else
            for (int i : sceneBatches.visibleInBatch()) addTransparent(i);
    }

    cameraQuads_.eye = eye, cameraQuads_.forward = forward, cameraQuads_.right = pose.right(), cameraQuads_.up = pose.up();
    // Points to a local variable, therefore it is set back to null before this method returns.
    cameraQuads_.viewFrustum = &viewFrustum;
    // A field of view of 60 gives 1, and 30 gives 2. An orthographic camera has no such angle to
    // go by and gets a fixed large value.
    cameraQuads_.zoom = c.orthographic ? 1000 : 60 / c.fieldOfView;
    const auto isInView = [&](const bounds& box) { return viewFrustum.test(box) != frustum::overlap::none; };
    const auto isOnLayer = [&](const renderer& r) { return layers.has(r.object().layer()); };
    // The frame is noted even without a GL context. The run index is 0 for now and is filled in
    // after sorting.
    const auto addVisible = [&](renderer& r, const bounds& box) {
        r.lastSeenFrame_ = gameTime().frame;
        if (hasGlContext()) transparentDraws_.push_back({r.sortingOrder, dot(box.center - eye, forward), nullptr, 0, &r});
    };
    // Texts are tested by a stored box, so those that moved must hear of it before the loop over
    // `texts`.
    for (const auto& moved : world().takeMovedTransforms(textWatcherIndex))
        if (moved)
            for (component* c : moved->object().components())
                if (auto* text = dynamic_cast<worldText*>(c)) text->onChanged();
    // The layer is tested first, so that a box is worked out only for renderers that the camera
    // can show at all.
    for (renderer& r : meshlessRenderers)
        if (isOnLayer(r))
            if (const bounds box = r.box(); isInView(box)) addVisible(r, box);
    for (const textEntry& s : texts)
        if (isInView(s.box) && isOnLayer(*s.text)) addVisible(*s.text, s.box);
    // The sorting order outranks distance: entries of order 0 at 5 and 9 and one of order 1 at 20
    // are drawn as 9, 5, 20. Entries equal in both may come out in either order.
    std::sort(transparentDraws_.begin(), transparentDraws_.end(), [](const transparentDraw& a, const transparentDraw& b) {
        return a.order != b.order ? a.order < b.order : a.distance > b.distance;
    });
    // made in the order in which they are drawn
    for (transparentDraw& t : transparentDraws_)
        if (!t.batch) {
            // For quads `instanceOrRun` holds the index of a run, for batches that of an instance.
            // As runs are made in sorted order, the quads of neighbouring entries lie side by
            // side, which `drawTransparent` needs to join them.
            t.instanceOrRun = cameraQuads_.beginRun(*t.quadRenderer);
            t.quadRenderer->addQuads(cameraQuads_);
        }
    // Renderers that added no quads are dropped from the draw list only; the runs stay, so the
    // indices of the others remain right.
    std::erase_if(transparentDraws_,
            [this](const transparentDraw& t) { return !t.batch && !cameraQuads_.quadRuns[t.instanceOrRun].quadCount; });
    cameraQuads_.viewFrustum = nullptr;
    cameraQuads_.fadeCoveredLabels();
}

/// Lights, sky and the camera itself, for all shaders.
void renderSystem::setSceneUniforms(const camera& c, const matrix4& toClip) {
    // A camera that sees only layers apart gets these default surroundings and the default sun,
    // and no lamps, whatever the scene contains.
    static const surroundings defaults;
    const bool isPreview = c.seesOnlyLayersApart();
    const surroundings& s = isPreview || activeSurroundings.empty() ? defaults : *activeSurroundings.last();
    const transform& pose = c.object().transform;
    const matrix4 projection = c.projection();
    sceneUniforms& uniforms = uniforms_;
    uniforms.toClip = toClip;
    // The time starts over each hour, because a float loses fine steps as it grows; below 3600
    // they stay under a thousandth of a second.
    uniforms.eye = toVec4(pose.position(), static_cast<float>(std::fmod(gameTime().time, 3600)));
    // Dividing by the projection's scale makes the axis as long as half the view is wide at
    // distance 1: a scale of 0.5 gives length 2. The lower limit avoids dividing by zero.
    uniforms.eyeRight = toVec4(pose.right() / std::max(std::fabs(projection.m[0]), 1e-6f), s.ambient);
    uniforms.eyeUp = toVec4(pose.up() / std::max(std::fabs(projection.m[5]), 1e-6f));
    uniforms.eyeForward = toVec4(pose.forward());
    uniforms.skyAbove = toVec4(s.skyAbove, 0), uniforms.skyHorizon = toVec4(s.skyAtHorizon, 0), uniforms.ground = toVec4(s.ground, 0);
    uniforms.haze = toVec4(s.haze, s.hazeStart);
    // The third value is one over the length of the haze, so 20 to 120 gives 0.01; an empty or
    // reversed range gives 0. The fourth becomes the number of lamps further down.
    uniforms.measures = {0, 0, s.hazeEnd > s.hazeStart ? 1 / (s.hazeEnd - s.hazeStart) : 0, 0};

    // Colours are made linear before the strength is applied: 0.5 becomes about 0.215, and 1 stays
    // 1. The alpha of the colour is not used; `w` carries a value of the caller's choice.
    const auto linearLight = [](color l, float strength, float w) {
        // a cubic, like toLight in frame/surface.glsl
        const auto srgbToLinear = [](float v) { return v * v * (v * 0.305306f + 0.682171f) + v * 0.012523f; };
        return sceneUniforms::vec4{srgbToLinear(l.r) * strength, srgbToLinear(l.g) * strength, srgbToLinear(l.b) * strength, w};
    };
    const lightSource* sun = nullptr;

    struct rankedLamp {
        float rank;
        const lightSource* light;
    };

    // Static only to keep its memory between calls; the pointers in it count for the current call
    // alone.
    static std::vector<rankedLamp> lamps;
    lamps.clear();
    if (!isPreview)
        for (const lightSource& l : lights) {
            // The first sun in the list wins and further ones are ignored.
            if (l.kind == lightSource::lightKind::sun) sun = sun ? sun : &l;
            else if (l.intensity > 0 && l.range > 0) {
                constexpr float forwardBias = 0.8f;  // lamps ahead count as nearer than those behind
                const vector3 offset = l.object().transform.position() - pose.position();
                // A low rank is better. With range 5, a lamp 10 ahead gets 10 - 8 - 5 = -3, and
                // one 10 behind gets 10 + 8 - 5 = 13.
                lamps.push_back({length(offset) - forwardBias * dot(offset, pose.forward()) - l.range, &l});
            }
        }
    // Surroundings without a sun mean a scene meant to have none: the default sun stays away and
    // the sunlight is zero.
    const bool usesDefaultSun = isPreview || (!sun && activeSurroundings.empty());
    const vector3 sunDirection = sun ? sun->object().transform.forward() : normalized(vector3{0.35f, -1, 0.55f});
    // Points toward the sun, hence the minus. The fourth value is 1 where sun shadows apply.
    uniforms.sunWay = toVec4(-sunDirection, !isPreview && (usesDefaultSun || (sun && sun->castsShadows)) ? 1.f : 0.f);
    uniforms.sunLight = sun  ? linearLight(sun->color, sun->intensity * 0.85f, 0)
            : usesDefaultSun ? linearLight({1, 0.96f, 0.88f, 1}, 0.85f, 0)
                             : sceneUniforms::vec4{};

    std::sort(lamps.begin(), lamps.end(), [](const rankedLamp& a, const rankedLamp& b) { return a.rank < b.rank; });
    const int lampCount = static_cast<int>(lamps.size()),
              maxCount = isTouchPlatform() ? sceneUniforms::maxLamps / 2 : sceneUniforms::maxLamps, count = std::min(lampCount, maxCount);
    // The farther half of them fades toward the first that has no place, so that none goes on or off at once.
    const auto fadeFactor = [&](int i) {
        // With room for 8, a rank of 2 at index 4 and of 10 at index 8, a lamp ranked 6 gets (10 -
        // 6) / 8 = 0.5. Better ranks than that at index 4 are clamped to 1, and the 0.01 guards
        // against equal ranks.
        if (lampCount <= maxCount) return 1.f;
        const float end = lamps[maxCount].rank;
        return clamp01((end - lamps[i].rank) / std::max(end - lamps[maxCount / 2].rank, 0.01f));
    };
    uniforms.measures.w = static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        const lightSource& l = *lamps[i].light;
        const bool spot = l.kind == lightSource::lightKind::spot;
        // A spot of 60 degrees gives cos 30, about 0.87. The -2 lies below any cosine and so
        // stands for a lamp without a cone.
        const float cosHalfAngle = spot ? std::cos(clamp(l.spotAngle, 1, 179) * degreesToRadians / 2) : -2;
        uniforms.lamps[i] = {toVec4(l.object().transform.position(), l.range),
                linearLight(l.color, l.intensity * fadeFactor(i), cosHalfAngle), toVec4(l.object().transform.forward())};
    }
}
