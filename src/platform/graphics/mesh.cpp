#include "platform/graphics/mesh.h"
#include "platform/graphics/inside/primitives.h"
#include "platform/graphics/inside/renderSystem.h"
#include "platform/graphics/modelFile.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

void meshShape::computeNormals() {
    normals.assign(positions.size(), {});
    const int count = static_cast<int>(positions.size());
    for (const auto& submesh : submeshIndices)
        for (std::size_t i = 0; i + 2 < submesh.size(); i += 3) {
            const int a = submesh[i], b = submesh[i + 1], c = submesh[i + 2];
            if (std::min({a, b, c}) < 0 || std::max({a, b, c}) >= count) continue;
            const vector3 n = cross(positions[b] - positions[a], positions[c] - positions[a]);  // larger faces count more
            normals[a] += n, normals[b] += n, normals[c] += n;
        }
    for (vector3& n : normals) n = normalized(n);
}

bounds meshShape::box() const {
    if (positions.empty()) return {};
    vector3 low = positions[0], high = low;
    for (vector3 p : positions) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
    return bounds::between(low, high);
}

static float jointRadiusOf(const meshShape& s) {
    float maxRadius = 0;
    for (std::size_t i = 0; i < std::min({s.positions.size(), s.jointIndices.size(), s.jointWeights.size()}); ++i)
        for (int k = 0; k < 4; ++k)
            if (s.jointWeights[i][k] > 0.3f && s.jointIndices[i][k] < s.joints.size()) {
                const auto p = s.joints[s.jointIndices[i][k]].inverseBind * s.positions[i];
                maxRadius = std::max(maxRadius, length(vector3{p.x, p.y, p.z}));
            }
    return maxRadius;
}

void mesh::setShape(meshShape s) {
    shape_ = std::move(s);
    if (shape_.normals.size() != shape_.positions.size()) shape_.computeNormals();
    box_ = shape_.box();
    jointRadius_ = jointRadiusOf(shape_);
    ++version_;
    rendering().sceneBatches.invalidate(*this);
}

static const folderToCheck checkedModels("models", [](const std::string& file) { assetNamed<mesh>(file); });

bool mesh::load(const std::string& path) {
    if (auto primitive = makePrimitive(file())) {
        setShape(std::move(*primitive));
        const std::string kind = file().substr(0, file().find(' '));
        if (file().find_first_not_of("0123456789.- ", kind.size()) != std::string::npos)
            return failWith("the measures of mesh " + file() + " are numbers with blanks between them, as in \"box 2 1 4\"");
        const bool needsDepth = kind == "box" || kind == "ramp" || kind == "stairs";
        if (needsDepth && std::ranges::count(file(), ' ') == 2)
            return failWith("mesh " + file() + " has no depth: width, height, depth; it gets one metre");
        return true;
    }
    const std::size_t hashAt = path.rfind('#'), nameStart = path.size() - file().size();
    const std::string partName = hashAt == path.npos || hashAt < nameStart ? "" : path.substr(hashAt + 1),
                      modelPath = partName.empty() ? path : path.substr(0, hashAt);
    const std::string resolvedPath = fileExists(modelPath) ? modelPath : dataFolder() + "/models/" + modelPath.substr(nameStart);
    const bool exists = fileExists(resolvedPath);
    const auto loaded = exists ? modelFile::read(resolvedPath) : nullptr;
    if (loaded) {
        meshShape found = loaded->buildShape(partName, materials_);
        if (!found.positions.empty()) {
            setShape(std::move(found));
            return true;
        }
    }
    setShape(*makePrimitive("box"));
    const char* const why = !exists || (loaded && !partName.empty()) ? " is missing" : loaded ? " shows nothing" : " cannot be read";
    return failWith("mesh " + file() + why + "; a box takes its place");
}

/// A primitive with the same measures, another part of the same model, or another model.
std::string mesh::closestExistingName() const {
    const std::size_t hashAt = file().find('#');
    const std::string modelName = file().substr(0, hashAt), path = dataFolder() + "/" + modelName;
    if (hashAt != file().npos && fileExists(path)) {
        const auto loaded = modelFile::read(path);
        std::vector<std::string_view> parts;
        if (loaded)
            for (const auto& part : loaded->nodes) parts.push_back(part.name);
        const std::string near = similarName(std::string_view(file()).substr(hashAt + 1), parts);
        return near.empty() ? near : modelName + "#" + near;
    }
    const std::size_t end = std::min(file().find(' '), file().size());
    const std::string primitiveName =
            similarName(std::string_view(file()).substr(0, end), {std::begin(primitiveNames), std::end(primitiveNames)});
    return primitiveName.empty() ? asset::closestExistingName() : primitiveName + file().substr(end);
}
