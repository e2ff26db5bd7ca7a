/*
 * Turns the prepared lists into a finished picture. `drawCamera` prepares the view, uploads its
 * data, refreshes shadows if needed, then draws solid meshes, sky, outlined and transparent
 * things, overlays and image passes into a render target, and finally copies that to the camera's
 * texture if it has one. Meshes of every pass go through `drawMesh`, which compares each draw with
 * the previous one to save state changes. GL state carries over from step to step, so the order of
 * the calls matters.
 */
#include "platform/graphics/inside/gpuResources.h"
#include "platform/graphics/screen.h"

// One camera's picture, from what `collectVisible` found.

void renderSystem::releaseGpu() {
    // With `gpu_` gone, the next `drawCamera` that has a context makes the resources again.
    targetPool_.clear(), resolvedTargetPool_.clear(), pingPongPool_.clear(), screenPicture_ = nullptr, gpu_ = nullptr;
}

// Four vectors of 16 bytes at places 7 to 10 make up one instance. The start is put into the byte
// offset: for `first` 3 and `i` 2 it is three instance sizes plus 32. The pointers refer to the
// array buffer bound at this moment, so that has to be bound beforehand.
static void setInstanceAttributes(int first) {
    for (int i = 0; i < 4; ++i)
        glVertexAttribPointer(7 + i, 4, GL_FLOAT, false, sizeof(batches::instance),
                reinterpret_cast<const void*>(first * sizeof(batches::instance) + i * 16));
}

/// All objects of a batch, kept on the card until one of them changes.
class gpuBatch {
public:
    vertexArrayObject vertexArray = makeVertexArray();
    gpuBuffer instances;
    // Start values meant to differ from those of a real batch and mesh, so that the first
    // `bindBatch` fills the buffer and sets the attributes.
    unsigned version = ~0u, meshId = 0;
};

static void bindBatch(const batches::batch& b, const gpuMesh& uploadedMesh) {
    if (!b.gpuCopy) b.gpuCopy = std::make_shared<gpuBatch>();
    gpuBatch& gpu = *b.gpuCopy;
    glBindVertexArray(gpu.vertexArray);
    if (b.joinedMesh) {
        // A joined mesh reads its instances from a uniform buffer, which must be at least as large
        // as the block declared in the shader, however few instances there are. The binding point
        // is not part of the vertex array and is therefore set at each call.
        gpu.instances.ensureCapacity(joinedMeshes::maxInstances * sizeof(batches::instance));
        glBindBufferBase(GL_UNIFORM_BUFFER, instancesBinding, gpu.instances.id());
    }
    // `std::exchange` stores the new version and returns the old one, so data is sent only after a
    // change.
    if (std::exchange(gpu.version, b.version) != b.version) gpu.instances.fill(b.instances, b.batchCell.isDynamic);
    // The vertex array remembers its attributes, so they are set again only when another mesh is
    // used.
    if (std::exchange(gpu.meshId, uploadedMesh.id) == uploadedMesh.id) return;
    uploadedMesh.setVertexAttributes();
    gpu.instances.bind();
    setInstanceAttributes(0);
}

// Skinned takes precedence over joined, and the outline pass makes no difference for joined
// meshes. `prepareShaders` compiles by the same rules, so both have to be changed together.
shaderVariant renderSystem::variantOf(const batches::batch& b, renderPass pass) {
    if (pass == renderPass::shadow)
        return b.isSkinned ? shaderVariant::skinnedShadow : b.joinedMesh ? shaderVariant::joinedShadow : shaderVariant::shadow;
    if (pass == renderPass::outline) return b.isSkinned ? shaderVariant::skinnedOutline : shaderVariant::outline;
    return b.isSkinned ? shaderVariant::skinned : b.joinedMesh ? shaderVariant::joined : shaderVariant::mesh;
}

// `previous` stands for the state that the last draw left behind. The caller must set it to null
// when anything else has changed material or culling in between.
void renderSystem::drawMesh(const meshDraw& d, const batches::batch*& previous, renderPass pass) {
    const bool isShadowPass = pass == renderPass::shadow;
    const auto& b = *d.batch;
    const gpuMesh& uploadedMesh = b.joinedMesh ? b.joinedMesh->ensureUploaded() : gpuMesh::of(*b.batchMesh);
    static const ref<material> fallback = makeMaterial({});
    const material& mat = b.batchMaterial ? *b.batchMaterial : *fallback;
    static const ref<shader> standard = shaderNamed("standard");
    gpuShader& compiledShader = gpuShader::of(mat.shader() ? *mat.shader() : *standard);
    if (isShadowPass && compiledShader.transparent) return;
    // The material alone is not enough: skinned and joined meshes use other shader variants. The
    // two `!` compare only whether there is a joined mesh, not which one.
    const bool wasMaterialBound = previous && previous->batchMaterial == b.batchMaterial && previous->isSkinned == b.isSkinned
            && !previous->joinedMesh == !b.joinedMesh;
    if (!wasMaterialBound && !bindMaterial(mat, variantOf(b, pass))) return;
    // Mirroring turns the winding of the triangles around, so the other side has to be culled. In
    // the shadow and outline passes both sides are drawn.
    if (!wasMaterialBound || previous->mirrored != b.mirrored) {
        if (compiledShader.bothSides || pass != renderPass::surface) glDisable(GL_CULL_FACE);
        else glEnable(GL_CULL_FACE);
        glCullFace(b.mirrored ? GL_FRONT : GL_BACK);
    }
    previous = &b;
    // A whole batch comes from its own buffer; a part of one comes from the shared buffer,
    // starting at its first instance.
    if (d.firstInstance < 0) bindBatch(b, uploadedMesh);
    else {
        uploadedMesh.bind();
        gpu_->instances.bind();
        setInstanceAttributes(d.firstInstance);
    }
    uploadedMesh.draw(b.part, d.count);
    ++drawCallsSoFar_;
}

void renderSystem::drawMeshes(const std::vector<meshDraw>& draws, renderPass pass) {
    // Starts at null, since nothing is known of the state that the step before left.
    const batches::batch* previous = nullptr;
    for (const meshDraw& d : draws) drawMesh(d, previous, pass);
}

/// First all of them a little larger, in the colour of the line, then themselves over it: so the line runs around the whole
/// of a thing, also where that touches a wall.
void renderSystem::drawOutlined() {
    if (outlined_.empty()) return;
    // The enlarged shapes lie partly in front of the things themselves; if they wrote depth, they
    // would hide the surfaces drawn next.
    glDepthMask(false);
    drawMeshes(outlined_, renderPass::outline);
    glDepthMask(true);
    drawMeshes(outlined_, renderPass::surface);
}

void renderSystem::drawCameraQuads(const billboards::quadRun& r) {
    if (!r.quadMaterial || !bindMaterial(*r.quadMaterial, shaderVariant::billboards)) return;
    // Must follow `bindMaterial`, because it replaces whatever the material has put into unit 0.
    if (r.isText) bindTexture(0, updatedGlyphTexture());
    glBindVertexArray(gpu_->billboardVertexArray);
    glDisable(GL_CULL_FACE);
    // A quad has 6 indices of 4 bytes, so a run that starts at quad 10 begins at byte 240.
    glDrawElements(GL_TRIANGLES, r.quadCount * 6, GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(static_cast<std::size_t>(r.firstQuad) * 6 * sizeof(std::uint32_t)));
    ++drawCallsSoFar_;
}

void renderSystem::drawTransparent() {
    if (transparentDraws_.empty()) return;
    glEnable(GL_BLEND);
    glDepthMask(false);
    const batches::batch* previous = nullptr;
    // Taken before the instances are appended, in drawing order, so that one counter can walk
    // through them below. The shared buffer is then filled again with the longer list, whose
    // earlier part is unchanged.
    int firstInstance = static_cast<int>(instances_.size());
    for (const transparentDraw& t : transparentDraws_)
        if (t.batch) instances_.push_back(t.batch->instances[t.instanceOrRun]);
    gpu_->instances.fill(instances_, true);
    for (std::size_t i = 0; i < transparentDraws_.size(); ++i) {
        const transparentDraw& t = transparentDraws_[i];
        const material* mat = t.batch ? t.batch->batchMaterial.get() : cameraQuads_.quadRuns[t.instanceOrRun].quadMaterial.get();
        const bool isAdditive = mat && mat->shader() && gpuShader::of(*mat->shader()).isAdditive;
        // Additive materials add to the picture, others cover it by their alpha. The alpha of the
        // target is blended alike for both.
        glBlendFuncSeparate(GL_SRC_ALPHA, isAdditive ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        if (!t.batch) {
            billboards::quadRun r = cameraQuads_.quadRuns[t.instanceOrRun];
            // Works on a copy of the run and lengthens it while material and kind stay the same:
            // runs of 3 and 5 quads become one draw of 8. This relies on their quads lying next to
            // each other.
            for (; i + 1 < transparentDraws_.size() && !transparentDraws_[i + 1].batch; ++i) {  // alike ones in one draw, such as texts
                const billboards::quadRun& next = cameraQuads_.quadRuns[transparentDraws_[i + 1].instanceOrRun];
                if (next.quadMaterial != r.quadMaterial || next.isText != r.isText) break;
                r.quadCount += next.quadCount;
            }
            drawCameraQuads(r);
            // The quads have changed material, vertex array and culling, so the next mesh must set
            // everything anew.
            previous = nullptr;
            continue;
        }
        // Only neighbours are joined, or the order from far to near would break: A, A, B, A makes
        // three draws of 2, 1 and 1 instances.
        int count = 1;
        while (i + 1 < transparentDraws_.size() && transparentDraws_[i + 1].batch == t.batch) ++i, ++count;
        drawMesh({t.batch, firstInstance, count}, previous, renderPass::surface);
        // Counts on even if `drawMesh` returned early, otherwise all later draws would take the
        // wrong instances.
        firstInstance += count;
    }
    glDepthMask(true);
    glDisable(GL_BLEND);
}

shared<renderTarget> renderSystem::acquireTarget(int width, int height) {
    return acquire(targetPool_, width, height, [&] { return std::make_shared<renderTarget>(width, height, usesReducedQuality() ? 1 : 4); });
}

// Sends what the drawing steps read, so `uniforms_` must be complete by now, including the
// viewport size.
void renderSystem::uploadVisible() {
    gpu_->uniforms.fill(&uniforms_, sizeof uniforms_, true);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, gpu_->uniforms.id());
    gpu_->instances.fill(instances_, true);
    // Joints are sent once per version, however many cameras draw; with no joints the remembered
    // version is left as it is.
    if (!sceneBatches.jointTexels().empty()
            && std::exchange(uploadedJointsVersion_, sceneBatches.jointsVersion()) != sceneBatches.jointsVersion())
        gpu_->uploadJoints(sceneBatches.jointTexels());
    if (cameraQuads_.vertices.empty()) return;
    glBindVertexArray(gpu_->billboardVertexArray);
    gpu_->quadVertices.fill(cameraQuads_.vertices, true);
    constexpr int stride = sizeof(billboards::vertex);
    // The attributes refer to the array buffer bound now, so `fill` has to leave the quad vertices
    // bound.
    setVertexAttribute(0, 3, GL_FLOAT, false, stride, offsetof(billboards::vertex, position));
    setVertexAttribute(2, 2, GL_FLOAT, false, stride, offsetof(billboards::vertex, uv));
    // The colour bytes are normalized: 255 arrives in the shader as 1.
    setVertexAttribute(3, 4, GL_UNSIGNED_BYTE, true, stride, offsetof(billboards::vertex, tint));
    // Four vertices make a quad, so 4000 of them need indices for 1000 quads.
    gpu_->quadIndices.ensureQuadIndices(cameraQuads_.vertices.size() / 4);
}

void renderSystem::drawSky() {
    static const ref<material> sky = makeMaterial(shaderNamed("sky"));
    drawFullscreen(sky);
    ++drawCallsSoFar_;
}

void renderSystem::drawCamera(camera& c) {
    // A null target means the screen; without this check a camera that has lost its texture would
    // draw there.
    if (c.target.isLost()) return;
    prepareView(c);
    if (!hasGlContext()) return;
    if (!gpu_) gpu_ = std::make_shared<gpuResources>();

    const ref<texture> target = c.target;  // as it is now: whoever hears `imageDrawn` may exchange it
    const vector2 targetPixels = target ? vector2{float(target->width()), float(target->height())} : screenSize();
    // The viewport is given in fractions: half of 1920 is 960 pixels. At least one pixel remains
    // in each direction, however small the fraction.
    const int viewport[4] = {roundToInt(c.viewport.x * targetPixels.x), roundToInt(c.viewport.y * targetPixels.y),
            std::max(roundToInt(c.viewport.width * targetPixels.x), 1), std::max(roundToInt(c.viewport.height * targetPixels.y), 1)};
    // Only possible after `prepareView`, which has set both to zero.
    uniforms_.measures.x = float(viewport[2]), uniforms_.measures.y = float(viewport[3]);
    prepareShadows(c);
    uploadVisible();

    // Overlays, image passes and the camera before may have left other settings, so each picture
    // starts from a known state.
    glFrontFace(GL_CW);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(true);
    glDisable(GL_BLEND);
    glDisable(GL_SCISSOR_TEST);
    // Comes before the camera's own target is bound, because the shadows are drawn into their own
    // map.
    if (!areShadowsUpToDate_) drawShadows();
    if (gpu_->currentShadows) bindTexture(shadowUnit, gpu_->currentShadows->fullMap.depthTexture);

    // held, so nobody reuses it
    const auto drawnTarget = target || !screenTarget_ ? acquireTarget(toInt(targetPixels.x), toInt(targetPixels.y)) : screenTarget_;
    renderTarget& frameBuffer = *drawnTarget;
    frameBuffer.bind();
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    // `glClear` does not heed the viewport; only the scissor keeps it from wiping the rest of a
    // shared target.
    glEnable(GL_SCISSOR_TEST);
    glScissor(viewport[0], viewport[1], viewport[2], viewport[3]);
    glClearColor(c.background.r, c.background.g, c.background.b, c.background.a);
    // With a sky only the depth is cleared, as the sky is painted over the old colours.
    const GLbitfield clearMask = c.clears == camera::clearing::nothing ? 0
            : c.clears == camera::clearing::color                      ? GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT
                                                                       : GL_DEPTH_BUFFER_BIT;
    if (clearMask) glClear(clearMask);
    drawMeshes(opaque_, renderPass::surface);
    // Before the outlined things: their line writes no depth, so a sky drawn later could paint
    // over it.
    if (c.clears == camera::clearing::sky) drawSky();
    drawOutlined();
    drawTransparent();
    glDepthMask(false);  // flat things lie in one plane: the later ones cover
    for (overlay* shownOverlay : overlays_) shownOverlay->drawInWorld(c);
    glDepthMask(true);
    glDisable(GL_DEPTH_TEST);
    runImagePasses(c, frameBuffer, viewport);
    // Image passes may bind other targets and viewports, so both are set again for the overlays
    // that lie on top.
    frameBuffer.bind();
    glViewport(viewport[0], viewport[1], viewport[2], viewport[3]);
    glDisable(GL_DEPTH_TEST);
    for (overlay* shownOverlay : overlays_) shownOverlay->drawOverCamera(c);
    glDisable(GL_SCISSOR_TEST);
    // Last of all, so that the texture also receives the image passes and overlays.
    if (target)
        if (const renderTarget* textureTarget = gpuTexture::of(*target).target()) frameBuffer.copyTo(*textureTarget);
}
