#include "ai/support/common/LodHandler.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/skinnedRenderer.h"
#include "platform/physics/queries.h"
#include "platform/scene/eachOf.h"

namespace PlixModules::PlixCommonGameLibrary::Rendering {

using namespace PlixLoadBalancer;

// Where one looks from

/// Asked by everything that has levels: the cameras are looked for once a frame.
const std::vector<ref<transform>>& LodSettings::cameraTransforms() {
    if (std::exchange(cachedFrame, gameTime().frame) == gameTime().frame) return cachedCameraTransforms;
    cachedCameraTransforms.clear();
    if (camera) cachedCameraTransforms.push_back(&camera->object().transform);
    else
        eachOf<::camera>([this](const ::camera& one) {
            if (one.isEnabled() && one.drawsToScreen() && one.layers.has(0)) cachedCameraTransforms.push_back(&one.object().transform);
        });
    return cachedCameraTransforms;
}

ref<transform> LodSettings::CameraTransform(vector3 position) {
    ref<transform> nearest;
    for (const auto& one : cameraTransforms())
        if (one && (!nearest || distance(one->position(), position) < distance(nearest->position(), position))) nearest = one;
    return nearest;
}

float LodSettings::distanceFromCamera(vector3 position) {
    const auto nearest = CameraTransform(position);
    return nearest ? distance(nearest->position(), position) : endless;
}

// One mesh a level

void MeshSwitcher::created() {
    findRenderers();
    if (lodMeshes.empty() && meshRenderer && meshRenderer->mesh()) lodMeshes.push_back(meshRenderer->mesh);
    if (disabledByThis) setVisible(true);
}

void MeshSwitcher::copiedFrom(const component& from) { disabledByThis = dynamic_cast<const MeshSwitcher&>(from).disabledByThis; }

void MeshSwitcher::findRenderers() {
    anyRenderer = object().get<renderer>();
    meshRenderer = object().get<::meshRenderer>();
}

void MeshSwitcher::SetLod(int level, bool setFromEditor) {
    if (setFromEditor) findRenderers();
    if (level == lodLevel || lodMeshes.empty()) return;
    lodLevel = clamp(level, 0, static_cast<int>(lodMeshes.size()) - 1);
    if (!meshRenderer) return;
    const ref<mesh> lodMesh = lodMeshes[static_cast<std::size_t>(lodLevel)];
    if (lodMesh != meshRenderer->mesh()) {
        meshRenderer->setMesh(lodMesh);
        if (auto* const skin = dynamic_cast<skinnedRenderer*>(meshRenderer.get())) skin->findBones();
    }
    setVisible(!hidden);
}

void MeshSwitcher::setVisible(bool state) {
    hidden = !state;
    if (!anyRenderer) return;
    const bool visible = state && (lodMeshes.empty() || !meshRenderer || meshRenderer->mesh());
    if (visible ? !std::exchange(disabledByThis, false) : !anyRenderer->isEnabled()) return;
    disabledByThis = !visible;
    anyRenderer->setEnabled(visible);
}

// The levels of a thing

void LodHandler::created() {
    AddLodSwitchers(false);
    collectLevels();
    initialized = true;
    if (automaticallySetRangeBasedOnSize && range == LodHandler().range) range = CalculateRangeBasedOnSize(autoSetRangeMul);
}

void LodHandler::collectLevels() {
    lodSwitchers = object().allBelow<MeshSwitcher>(true);  // sleeping levels have theirs, too
    transformToSwitchChildren.clear();
    if (gosToSwitch) transformToSwitchChildren.assign(gosToSwitch->children().begin(), gosToSwitch->children().end());
    currentLod = -1;
    for (const auto& s : lodSwitchers) lodCount = std::max(lodCount, static_cast<int>(s->lodMeshes.size()));
    if (gosToSwitch) lodCount = gosToSwitch->childCount();
}

void LodHandler::AddLodSwitchers(bool log) {
    for (const auto& part : object().allBelow<renderer>(true)) {
        if (part->object().get<MeshSwitcher>()) continue;
        part->object().add<MeshSwitcher>();
        if (log) logInformation("Added mesh switcher to " + part->object().name);
    }
}

bounds LodHandler::GetWorldBounds(const ref<sceneObject>& root) {
    if (!root) return {};
    const auto all = root->allBelow<renderer>(true);
    bounds worldBounds = all.empty() ? bounds{root->transform.position(), {}} : all.front()->box();
    for (const auto& one : all) worldBounds.include(one->box());
    return worldBounds;
}

float LodHandler::CalculateRangeBasedOnSize(float factor) const { return length(GetWorldBounds(&object()).halfSize) * 2 * 10 * factor; }

std::vector<ref<renderer>> LodHandler::GetRenderersFromAllLods() const {
    std::vector<ref<renderer>> all;
    for (const auto& s : lodSwitchers)
        if (s && s->MeshRenderer()) all.push_back(s->MeshRenderer());
    for (const auto& child : transformToSwitchChildren)
        if (const auto childRenderer = child ? child->object().get<renderer>() : ref<renderer>()) all.push_back(childRenderer);
    return all;
}

void LodHandler::start() { UpdateLod(0); }  // its first turn comes a second later

/// On the real clock: one can fly through a world that stands still.
void LodHandler::switchedOn() {
    LB::Register(this, PlixLoadBalancer::balancedCall::to<&LodHandler::UpdateLod>(this),
            {"lodHandlers", LoadBalancerType::XtimesPerSecond, updateRate, false, true});
}

void LodHandler::switchedOff() {
    if (!updateWhenDisabled) LB::Unregister(this);
}

bool LodHandler::IsInCullingRange() const {
    const auto settings = LodSettings::Instance();
    return camDist * (settings ? settings->lodBias : 1) < CullDistance();
}

void LodHandler::UpdateLod(float) {
    const auto settings = LodSettings::Instance();
    if (!initialized || hidden || !settings) return;
    const float cameraDistance = settings->distanceFromCamera(object().transform.position());
    if (cameraDistance == endless) return;  // nobody looks
    camDist = cameraDistance;
    if (!distanceCulling || IsInCullingRange()) {
        if (std::exchange(culled, false)) Show();
        SetLod(clamp(toInt(camDist * settings->lodBias * static_cast<float>(lodCount)), 0, lodCount - 1));
    } else if (!culled) {
        HideInternal();
        culled = true;
    }
}

void LodHandler::EditorSetLod(int level) {
    collectLevels();
    SetLod(level, true);
}

void LodHandler::SetLod(int level, bool setFromEditor) {
    if (level == currentLod) return;
    if (gosToSwitch && !hidden) EnableDisableGoLods(level);
    for (const auto& s : std::vector(lodSwitchers))
        if (s) s->SetLod(level, setFromEditor);
    currentLod = level;
    onLodChange(level, level);
}

void LodHandler::EnableDisableGoLods(int level) {
    const int count = static_cast<int>(transformToSwitchChildren.size());
    currentLod = clamp(level, -1, count - 1);
    const int shownLevel = currentLod;
    for (int i = 0; i < count; ++i)
        if (const auto child = transformToSwitchChildren[static_cast<std::size_t>(i)]) child->object().setActive(i == shownLevel);
}

void LodHandler::Show() {
    hidden = false;
    if (distanceCulling && culled) return;
    if (gosToSwitch) EnableDisableGoLods(currentLod);
    for (const auto& s : std::vector(lodSwitchers))
        if (s) s->Show();
    if (currentLod < 0) UpdateLod(0);  // none of its levels is shown, and the next turn may be a second away
    if (!culled) onShow();
}

void LodHandler::Hide() {
    HideInternal();
    hidden = true;
}

void LodHandler::HideInternal() {
    if (gosToSwitch) EnableDisableGoLods(-1);
    for (const auto& s : std::vector(lodSwitchers))
        if (s) s->Hide();
    onHide();
}

}
