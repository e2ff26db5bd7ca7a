#include "platform/graphics/modelFile.h"
#include "platform/storage/dataTree.h"
#include "platform/storage/files.h"
#include <cstring>
#include <filesystem>
#include <map>
#include <set>
#include <span>
#include <stdexcept>
#define TINYGLTF_IMPLEMENTATION
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#define TINYGLTF_NO_EXTERNAL_IMAGE
#define TINYGLTF_NOEXCEPTION
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter"
#pragma GCC diagnostic ignored "-Wtype-limits"
#include <tiny_gltf.h>
#pragma GCC diagnostic pop

// glTF is right-handed: the mirror turns x around, and with it the side from which a triangle is seen.
static vector3 mirrored(vector3 v) { return {-v.x, v.y, v.z}; }

static rotation mirrored(rotation r) { return {r.x, -r.y, -r.z, r.w}; }

static matrix4 mirrored(matrix4 m) {
    for (int i : {1, 2, 3, 4, 8, 12}) m.m[i] = -m.m[i];
    return m;
}

static matrix4 composeMatrix(vector3 position, rotation orientation, vector3 scale) {
    return matrix4::fromAxes(orientation * vector3::right * scale.x, orientation * vector3::up * scale.y,
            orientation * vector3::forward * scale.z, position);
}

class modelReader {
public:
    tinygltf::Model gltf;
    modelFile result;
    void read(const std::string& path);  ///< Throws what is wrong with it.

private:
    std::string modelPath;
    std::set<std::string> referencedFiles;
    bool readReferencedFile(std::vector<unsigned char>&, const std::string& path);
    std::size_t fileBytes = 0, workSpent = 0;  // of its files, and what was made of them

    /// A few bytes may name the same things again and again: what comes of a file is limited by its size.
    void spendWork(std::size_t work) {
        if ((workSpent += work) > 32'000'000 + 32 * fileBytes) throw std::length_error("there is far more in it than its size tells");
    }

    /// The numbers of an accessor as floats, whatever they are stored as; empty when it points outside its buffer.
    std::vector<float> readAccessor(int accessor) {
        if (accessor < 0 || accessor >= static_cast<int>(gltf.accessors.size())) return {};
        const auto& a = gltf.accessors[accessor];
        const int componentCount = tinygltf::GetNumComponentsInType(a.type),
                  componentSize = tinygltf::GetComponentSizeInBytes(a.componentType);
        if (componentCount <= 0 || componentSize <= 0) return {};
        if (a.bufferView < 0 || a.bufferView >= static_cast<int>(gltf.bufferViews.size())) return {};
        const auto& view = gltf.bufferViews[a.bufferView];
        if (view.buffer < 0 || view.buffer >= static_cast<int>(gltf.buffers.size())) return {};
        const auto& bytes = gltf.buffers[view.buffer].data;
        const std::size_t stride = view.byteStride ? view.byteStride : static_cast<std::size_t>(componentCount) * componentSize,
                          start = view.byteOffset + a.byteOffset;
        if (std::max({view.byteOffset, a.byteOffset, a.count}) > bytes.size()) return {};
        if (a.count && start + (a.count - 1) * stride + static_cast<std::size_t>(componentCount) * componentSize > bytes.size()) return {};
        spendWork(a.count * componentCount);
        std::vector<float> r(a.count * componentCount);
        for (std::size_t i = 0; i < a.count; ++i)
            for (int k = 0; k < componentCount; ++k)
                r[i * componentCount + k] = readComponent(&bytes[start + i * stride + static_cast<std::size_t>(k) * componentSize],
                        a.componentType, a.normalized);
        return r;
    }

    static float readComponent(const unsigned char* at, int type, bool isNormalized) {
        const auto convert = [&]<class T>(T value, float maxValue) {
            std::memcpy(&value, at, sizeof value);
            return isNormalized ? std::max(static_cast<float>(value) / maxValue, -1.f) : static_cast<float>(value);
        };
        switch (type) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT: {
            float f;
            std::memcpy(&f, at, 4);
            return std::isfinite(f) ? f : 0;
        }
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return convert(std::uint8_t(), 255);
        case TINYGLTF_COMPONENT_TYPE_BYTE: return convert(std::int8_t(), 127);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return convert(std::uint16_t(), 65535);
        case TINYGLTF_COMPONENT_TYPE_SHORT: return convert(std::int16_t(), 32767);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT: return convert(std::uint32_t(), 4294967295.f);
        default: return 0;
        }
    }

    static std::vector<vector3> toVectors(const std::vector<float>& n) {
        std::vector<vector3> r;
        for (std::size_t i = 0; i + 2 < n.size(); i += 3) r.push_back({n[i], n[i + 1], n[i + 2]});
        return r;
    }

    void readNodes() {
        result.nodes.resize(gltf.nodes.size());
        for (std::size_t i = 0; i < gltf.nodes.size(); ++i) {
            const auto& from = gltf.nodes[i];
            auto& to = result.nodes[i];
            to.name = from.name.empty() ? "node" + std::to_string(i) : from.name;
            const auto at = [](const std::vector<double>& v, int k) { return static_cast<float>(v[k]); };
            if (from.matrix.size() == 16) {
                vector3 axes[3];
                for (int c = 0; c < 3; ++c) axes[c] = {at(from.matrix, c * 4), at(from.matrix, c * 4 + 1), at(from.matrix, c * 4 + 2)};
                to.scale = {length(axes[0]), length(axes[1]), length(axes[2])};
                if (dot(cross(axes[0], axes[1]), axes[2]) < 0) to.scale.x = -to.scale.x;
                to.orientation = mirrored(rotation::looking(axes[2], axes[1]));
                to.position = mirrored(vector3{at(from.matrix, 12), at(from.matrix, 13), at(from.matrix, 14)});
            }
            if (from.translation.size() == 3)
                to.position = mirrored(vector3{at(from.translation, 0), at(from.translation, 1), at(from.translation, 2)});
            if (from.rotation.size() == 4)
                to.orientation = normalized(mirrored(rotation{
                        at(from.rotation, 0), at(from.rotation, 1), at(from.rotation, 2), at(from.rotation, 3)}));
            if (from.scale.size() == 3) to.scale = {at(from.scale, 0), at(from.scale, 1), at(from.scale, 2)};
            for (const int child : from.children)
                if (child >= 0 && child < static_cast<int>(result.nodes.size()) && result.nodes[child].parent < 0)
                    result.nodes[child].parent = static_cast<int>(i);
        }
        constexpr int maxDepth = 500;  // as in every data file
        for (const auto& node : result.nodes) {
            int depth = 0;
            for (const auto* n = &node; n; n = n->parent < 0 ? nullptr : &result.nodes[n->parent]) {
                if (++depth > maxDepth) throw std::length_error("its nodes hang below each other without end");
                spendWork(n->name.size());  // their paths are written out
            }
        }
    }

    void readMaterials() {
        for (const auto& from : gltf.materials) {
            const auto& pbr = from.pbrMetallicRoughness;
            const bool isTransparent = from.alphaMode == "BLEND";
            const auto m = asset::make<material>(from.name);
            m->setShader(shaderNamed(isTransparent ? "transparent" : from.doubleSided ? "bothSides" : "standard"));
            const auto linearToSrgb = [](double linear) {
                return static_cast<float>(linear <= 0.0031308 ? linear * 12.92 : 1.055 * std::pow(linear, 1 / 2.4) - 0.055);
            };
            const auto& c = pbr.baseColorFactor;
            if (c.size() == 4) m->setMainColor({linearToSrgb(c[0]), linearToSrgb(c[1]), linearToSrgb(c[2]), static_cast<float>(c[3])});
            m->setNumber("_Shine", clamp01(1 - static_cast<float>(pbr.roughnessFactor)) * 0.6f);
            if (const auto& g = from.emissiveFactor; g.size() == 3)
                m->setColor("_Glow", {linearToSrgb(g[0]), linearToSrgb(g[1]), linearToSrgb(g[2]), 1});
            if (const int t = pbr.baseColorTexture.index; t >= 0 && t < static_cast<int>(gltf.textures.size()))
                m->setMainTexture(textureFrom(gltf.textures[t].source));
            result.materials_.push_back(m);
        }
    }

    std::map<int, ref<texture>> textures;

    ref<texture> textureFrom(int imageIndex) {
        if (imageIndex < 0 || imageIndex >= static_cast<int>(gltf.images.size())) return {};
        const auto [known, isNew] = textures.try_emplace(imageIndex);
        if (!isNew) return known->second;
        const auto& from = gltf.images[imageIndex];
        if (!from.uri.empty()) {
            spendWork(50'000);
            return known->second = assetNamed<texture>(std::filesystem::path(modelPath)
                                                               .replace_filename(tinygltf::dlib::urldecode(from.uri))
                                                               .lexically_normal()
                                                               .lexically_proximate(dataFolder())
                                                               .string());
        }
        std::vector<std::uint8_t> bytes = from.image;
        if (from.bufferView >= 0) {  // nobody has compared it with its buffer
            const auto& view = gltf.bufferViews[from.bufferView];
            const auto& bufferBytes = gltf.buffers[view.buffer].data;
            const auto start = bufferBytes.begin() + static_cast<std::ptrdiff_t>(std::min(view.byteOffset, bufferBytes.size()));
            bytes.assign(start,
                    start
                            + std::min<std::ptrdiff_t>(static_cast<std::ptrdiff_t>(std::min(view.byteLength, bufferBytes.size())),
                                    bufferBytes.end() - start));
        }
        spendWork(16 * bytes.size() + pixelCountOf(bytes) / 4);
        std::string fault;
        if (auto i = decodeImage(bytes, 8192 * 8192, &fault)) {
            known->second = asset::make<texture>(from.name);
            known->second->setImage(std::move(*i));
        } else logWarning("picture " + std::to_string(imageIndex) + " of model " + modelPath + " cannot be read: " + fault);
        return known->second;
    }

    void readMeshes() {
        for (std::size_t n = 0; n < gltf.nodes.size(); ++n) {
            const int mesh = gltf.nodes[n].mesh;
            if (mesh < 0 || mesh >= static_cast<int>(gltf.meshes.size())) continue;
            for (const auto& p : gltf.meshes[mesh].primitives) {
                spendWork(100 + gltf.meshes[mesh].name.size());
                if (p.mode != TINYGLTF_MODE_TRIANGLES && p.mode != -1) continue;
                modelFile::primitive loaded{static_cast<int>(n), gltf.meshes[mesh].name, p.material, readPrimitive(p)};
                if (const int skin = gltf.nodes[n].skin; skin >= 0 && skin < static_cast<int>(gltf.skins.size()))
                    addSkin(loaded.shape, gltf.skins[skin]);
                else loaded.shape.jointIndices.clear(), loaded.shape.jointWeights.clear();
                if (!loaded.shape.positions.empty()) result.primitives_.push_back(std::move(loaded));
            }
        }
    }

    meshShape readPrimitive(const tinygltf::Primitive& p) {
        const auto readAttribute = [&](const char* name) {
            const auto i = p.attributes.find(name);
            return i == p.attributes.end() ? std::vector<float>() : readAccessor(i->second);
        };
        meshShape s;
        s.positions = toVectors(readAttribute("POSITION"));
        s.normals = toVectors(readAttribute("NORMAL"));
        for (auto* list : {&s.positions, &s.normals})
            for (vector3& v : *list) v = mirrored(v);
        const auto uvs = readAttribute("TEXCOORD_0"), colors = readAttribute("COLOR_0"), jointIndices = readAttribute("JOINTS_0"),
                   jointWeights = readAttribute("WEIGHTS_0");
        for (std::size_t i = 0; i + 1 < uvs.size(); i += 2) s.uvs.push_back({uvs[i], 1 - uvs[i + 1]});
        const std::size_t colorComponents = s.positions.empty() ? 0 : colors.size() / s.positions.size();
        if (colorComponents >= 3)
            for (std::size_t i = 0; i < s.positions.size(); ++i)
                s.colors.push_back({colors[i * colorComponents], colors[i * colorComponents + 1], colors[i * colorComponents + 2],
                        colorComponents > 3 ? colors[i * colorComponents + 3] : 1});
        for (std::size_t i = 0; i + 3 < jointIndices.size() && i + 3 < jointWeights.size(); i += 4) {
            s.jointIndices.push_back({});
            s.jointWeights.push_back({});
            for (int k = 0; k < 4; ++k)
                s.jointIndices.back()[k] = static_cast<std::uint8_t>(clamp(jointIndices[i + k], 0, 255)),
                s.jointWeights.back()[k] = jointWeights[i + k];
        }
        s.submeshIndices.emplace_back();
        std::vector<float> indices;
        if (p.indices >= 0) indices = readAccessor(p.indices);
        else
            for (std::size_t i = 0; i < s.positions.size(); ++i) indices.push_back(static_cast<float>(i));
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            const int a = toInt(indices[i]), b = toInt(indices[i + 1]), c = toInt(indices[i + 2]),
                      vertexCount = static_cast<int>(s.positions.size());
            if (std::min({a, b, c}) >= 0 && std::max({a, b, c}) < vertexCount)
                s.submeshIndices[0].insert(s.submeshIndices[0].end(), {a, c, b});
        }
        if (s.normals.size() != s.positions.size()) s.computeNormals();
        return s;
    }

    void addSkin(meshShape& s, const tinygltf::Skin& skin) {
        const auto inverseBinds = readAccessor(skin.inverseBindMatrices);
        const std::span joints(skin.joints.data(), std::min<std::size_t>(skin.joints.size(), 256));
        spendWork(joints.size() * 100);
        for (std::size_t i = 0; i < joints.size(); ++i) {
            const int n = joints[i];
            if (n < 0 || n >= static_cast<int>(result.nodes.size())) return;
            meshShape::joint j;
            j.position = result.nodes[n].position;
            j.name = result.nodes[n].name, j.orientation = result.nodes[n].orientation, j.scale = result.nodes[n].scale;
            const auto parentJoint = std::find(joints.begin(), joints.end(), result.nodes[n].parent);
            if (parentJoint != joints.end()) j.parent = static_cast<int>(parentJoint - joints.begin());
            if (inverseBinds.size() >= (i + 1) * 16) std::copy_n(&inverseBinds[i * 16], 16, j.inverseBind.m);
            j.inverseBind = mirrored(j.inverseBind);
            s.joints.push_back(std::move(j));
        }
    }

    void readClips() {
        for (const auto& from : gltf.animations) {
            modelFile::clip c;
            c.name = from.name;
            std::set<std::pair<int, std::string>> animatedTargets;
            for (const auto& channel : from.channels) {
                if (channel.sampler < 0 || channel.sampler >= static_cast<int>(from.samplers.size()) || channel.target_node < 0
                        || channel.target_node >= static_cast<int>(gltf.nodes.size()))
                    continue;
                if (!animatedTargets.emplace(channel.target_node, channel.target_path).second)
                    continue;  // a second one for the same is ignored
                const auto& sampler = from.samplers[channel.sampler];
                modelFile::track t{channel.target_node, readAccessor(sampler.input), {}, {}, {}};
                auto values = readAccessor(sampler.output);
                const std::size_t componentCount = channel.target_path == "rotation" ? 4 : 3;
                if (sampler.interpolation == "CUBICSPLINE") {  // the value stands between its two slopes
                    std::vector<float> keyValues;
                    for (std::size_t i = componentCount; i + 2 * componentCount <= values.size(); i += 3 * componentCount)
                        keyValues.insert(keyValues.end(), &values[i], &values[i] + componentCount);
                    values = std::move(keyValues);
                }
                if (channel.target_path == "translation")
                    for (vector3 p : toVectors(values)) t.positions.push_back(mirrored(p));
                else if (channel.target_path == "scale") t.scales = toVectors(values);
                else if (channel.target_path == "rotation")
                    for (std::size_t i = 0; i + 3 < values.size(); i += 4)
                        t.orientations.push_back(normalized(mirrored(rotation{values[i], values[i + 1], values[i + 2], values[i + 3]})));
                else continue;
                if (t.times.empty() || std::max({t.positions.size(), t.scales.size(), t.orientations.size()}) < t.times.size()) continue;
                c.length = std::max(c.length, t.times.back());
                c.tracks.push_back(std::move(t));
            }
            result.clips.push_back(std::move(c));
        }
    }
};

/// Pictures are decoded when a material wants them. Those in buffers are there already.
static bool keepEncodedImage(tinygltf::Image* to, const int, std::string*, std::string*, int, int, const unsigned char* bytes, int size,
        void*) {
    if (to->bufferView < 0) to->image.assign(bytes, bytes + size);
    return true;
}

/// A file that the model names, perhaps repeatedly.
bool modelReader::readReferencedFile(std::vector<unsigned char>& to, const std::string& path) {
    const std::size_t bytes = fileSize(path);
    if (referencedFiles.insert(path).second) fileBytes += bytes;
    spendWork(8 * bytes);
    const auto content = readFile(path);
    if (content) to.assign(content->begin(), content->end());
    return content.has_value();
}

void modelReader::read(const std::string& path) {
    const std::string folder = path.substr(0, path.rfind('/')), content = readFile(path).value_or("");
    const bool isText = path.ends_with(".gltf");
    std::uint32_t textLength = 0;  // of the text in a binary file
    if (!isText && content.size() >= 20) std::memcpy(&textLength, &content[12], sizeof textLength);
    fileBytes = content.size();
    const dataTree tree(isText ? std::string_view(content)
                               : std::string_view(content).substr(std::min<std::size_t>(content.size(), 20), textLength));
    if (!tree.fault().empty()) throw std::invalid_argument(tree.fault());
    if (const dataNode* materials = tree.root().find("materials"); materials) spendWork(1000 * static_cast<std::size_t>(materials->size));
    if (const dataNode* buffers = tree.root().find("buffers"))
        for (const dataNode& b : *buffers)
            if (const dataNode* uri = b.find("uri"); &b != buffers->first && (!uri || uri->asText().empty()))
                throw std::invalid_argument("only its first buffer can lie in the file itself");

    modelPath = path;
    tinygltf::TinyGLTF loader;
    loader.SetImageLoader(keepEncodedImage, nullptr);
    const auto readFileCallback = [](std::vector<unsigned char>* to, std::string* fault, const std::string& p, void* reader) {
        return static_cast<modelReader*>(reader)->readReferencedFile(*to, p) || (*fault = "it is no file", false);
    };
    loader.SetFsCallbacks({[](const std::string& p, void*) { return fileSize(p) > 0; }, tinygltf::ExpandFilePath, readFileCallback,
            tinygltf::WriteWholeFile, this});
    std::string fault, warning;
    const auto byteCount = static_cast<unsigned>(content.size());
    if (!(isText ? loader.LoadASCIIFromString(&gltf, &fault, &warning, content.data(), byteCount, folder)
                 : loader.LoadBinaryFromMemory(&gltf, &fault, &warning, reinterpret_cast<const unsigned char*>(content.data()), byteCount,
                         folder)))
        throw std::invalid_argument(fault.empty() ? "it is damaged" : fault.substr(0, std::min<std::size_t>(fault.find('\n'), 200)));
    readNodes();
    readMaterials();
    readMeshes();
    readClips();
}

shared<const modelFile> modelFile::read(const std::string& path) {
    static auto& known = *new std::map<std::string, std::weak_ptr<const modelFile>>;  // several meshes may come from one file
    if (auto k = known[path].lock()) return k;
    modelReader reader;
    try {
        reader.read(path);
    } catch (const std::exception& e) {  // also when memory is short
        logWarning("model " + path + " cannot be read: " + e.what());
        return nullptr;
    }
    auto model = std::make_shared<const modelFile>(std::move(reader.result));
    known[path] = model;
    return model;
}

matrix4 modelFile::restMatrix(int nodeIndex) const {
    return nodeIndex < 0 ? matrix4()
                         : restMatrix(nodes[nodeIndex].parent)
                    * composeMatrix(nodes[nodeIndex].position, nodes[nodeIndex].orientation, nodes[nodeIndex].scale);
}

meshShape modelFile::buildShape(const std::string& partName, std::vector<ref<material>>& materials) const {
    meshShape all;
    std::vector<int> submeshMaterials;  // the material of each list of triangles
    std::map<std::string_view, int> jointIndexByName;
    for (const primitive& p : primitives_)
        for (const auto& j : p.shape.joints)
            if (jointIndexByName.try_emplace(j.name, static_cast<int>(jointIndexByName.size())).second) all.joints.push_back(j);
    const auto jointIndexNamed = [&](const std::string& name) {
        const auto i = jointIndexByName.find(name);
        return i == jointIndexByName.end() ? -1 : i->second;
    };
    for (const primitive& p : primitives_) {
        if (!partName.empty() && p.meshName != partName && nodes[p.nodeIndex].name != partName) continue;
        const meshShape& s = p.shape;
        const int firstVertex = static_cast<int>(all.positions.size());
        const bool skinned = !s.joints.empty();
        // One part alone lies where its own origin is; together they lie as in the file.
        const matrix4 toModel = skinned || !partName.empty() ? matrix4() : restMatrix(p.nodeIndex);
        int parentJointIndex = -1;
        if (!skinned)
            for (int n = p.nodeIndex; n >= 0 && parentJointIndex < 0; n = nodes[n].parent)
                parentJointIndex = jointIndexNamed(nodes[n].name);
        const matrix4 fromModel = inverse(toModel);
        std::vector<std::uint8_t> jointMap;  // from this part's joints to those in `all`
        for (const auto& j : s.joints) jointMap.push_back(static_cast<std::uint8_t>(jointIndexNamed(j.name)));
        for (std::size_t i = 0; i < s.positions.size(); ++i) {
            const auto q = toModel * s.positions[i];
            all.positions.push_back({q.x, q.y, q.z});
            const vector3 n = s.normals[i];
            all.normals.push_back(normalized(vector3{fromModel.m[0] * n.x + fromModel.m[1] * n.y + fromModel.m[2] * n.z,
                    fromModel.m[4] * n.x + fromModel.m[5] * n.y + fromModel.m[6] * n.z,
                    fromModel.m[8] * n.x + fromModel.m[9] * n.y + fromModel.m[10] * n.z}));
            all.uvs.push_back(i < s.uvs.size() ? s.uvs[i] : vector2());
            all.colors.push_back(i < s.colors.size() ? s.colors[i] : color::white);
            if (all.joints.empty()) continue;
            std::array<std::uint8_t, 4> jointIndices{static_cast<std::uint8_t>(std::max(parentJointIndex, 0))};
            std::array<float, 4> jointWeights{1};
            if (skinned && i < s.jointIndices.size()) {
                jointWeights = s.jointWeights[i];
                for (int k = 0; k < 4; ++k) jointIndices[k] = s.jointIndices[i][k] < jointMap.size() ? jointMap[s.jointIndices[i][k]] : 0;
            }
            all.jointIndices.push_back(jointIndices);
            all.jointWeights.push_back(jointWeights);
        }
        auto found = std::find(submeshMaterials.begin(), submeshMaterials.end(), p.materialIndex);
        if (found == submeshMaterials.end()) {
            found = submeshMaterials.insert(found, p.materialIndex);
            all.submeshIndices.emplace_back();
        }
        auto& to = all.submeshIndices[found - submeshMaterials.begin()];
        for (int i : s.submeshIndices[0]) to.push_back(firstVertex + i);
    }
    materials.clear();
    for (int m : submeshMaterials) materials.push_back(m >= 0 && m < static_cast<int>(materials_.size()) ? materials_[m] : ref<material>());
    return all;
}
