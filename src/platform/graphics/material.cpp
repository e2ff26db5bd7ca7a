#include "platform/graphics/inside/batches.h"
#include "platform/scene/dataReader.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

unsigned material::latestVersion_ = 0;

void material::markChanged() { version_ = ++latestVersion_, batches::invalidate(*this); }

void material::setShader(ref<::shader> s) { shader_ = s, markChanged(); }

const material::value* material::findOwnValue(int property) const {
    for (const value& v : values_)
        if (v.property == property) return &v;
    return nullptr;
}

material::value& material::writableValue(int property) {
    markChanged();
    if (const value* v = findOwnValue(property)) return const_cast<value&>(*v);
    values_.push_back({property, {}, {}});
    return values_.back();
}

bool material::has(propertyKey p) const { return shader_ && shader_->find(p); }

float material::number(propertyKey p) const { return has(p) ? color(p).r : 0; }

void material::setNumber(propertyKey p, float f) {
    if (has(p)) writableValue(p).floats[0] = f;
}

color material::color(propertyKey p) const {
    if (!has(p)) return color::white;
    const value* written = findOwnValue(p);
    const float* n = written ? written->floats : shader_->find(p)->defaultValue;
    return {n[0], n[1], n[2], n[3]};
}

void material::setColor(propertyKey p, ::color c) {
    if (!has(p)) return;
    float* n = writableValue(p).floats;
    n[0] = c.r, n[1] = c.g, n[2] = c.b, n[3] = c.a;
}

vector3 material::vector(propertyKey p) const {
    const ::color c = has(p) ? color(p) : ::color{0, 0, 0, 0};
    return {c.r, c.g, c.b};
}

void material::setVector(propertyKey p, vector3 v) {
    if (has(p)) setColor(p, {v.x, v.y, v.z, 0});
}

ref<texture> material::texture(propertyKey p) const {
    const value* v = findOwnValue(p);
    return v && has(p) ? v->texture : ref<::texture>();
}

void material::setTexture(propertyKey p, ref<::texture> t) {
    if (has(p)) writableValue(p).texture = t;
}

void material::setTextureScale(vector2 s) { textureScale_ = s, markChanged(); }

void material::setTextureOffset(vector2 o) { textureOffset_ = o, markChanged(); }

void material::copyFrom(const material& o) {
    values_ = o.values_, textureScale_ = o.textureScale_, textureOffset_ = o.textureOffset_;
    setShader(o.shader_);
}

bool material::looksLike(const material& o) const {
    const auto textureScaleOffset = [](const material& m) {
        return std::array{m.textureScale_.x, m.textureScale_.y, m.textureOffset_.x, m.textureOffset_.y};
    };
    if (shader_ != o.shader_ || !shader_ || textureScaleOffset(*this) != textureScaleOffset(o)) return false;
    return std::ranges::all_of(shader_->properties(), [&](const shader::property& p) {
        if (p.isTexture) return texture(p.id) == o.texture(p.id);
        const value *ownValue = findOwnValue(p.id), *otherValue = o.findOwnValue(p.id);
        const float *a = ownValue ? ownValue->floats : p.defaultValue, *b = otherValue ? otherValue->floats : p.defaultValue;
        return std::equal(a, a + p.floatCount, b);
    });
}

bool material::load(const std::string& path) {
    dataReader reader(file());
    const dataNode* top = nullptr;
    for (const std::string& at : {path, dataFolder() + "/materials/" + file(), dataFolder() + "/materials/" + file() + ".json"})
        if (!top && fileExists(at)) top = reader.read(at);
    if (!top) {
        shader_ = shaderNamed("standard");
        return failWith("material " + file() + " is missing; a plain surface takes its place");
    }
    const dataNode* shaderNode = top->find("shader");
    shader_ = shaderNamed(shaderNode ? std::string(shaderNode->asText()) : "standard");
    for (const dataNode& entry : *top) {
        const dataReader::pathScope entryScope(reader, entry.key);
        if (entry.key == "shader") continue;
        if (entry.key == "tiling") reader.readValue(entry, textureScale_);
        else if (entry.key == "offset") reader.readValue(entry, textureOffset_);
        else if (const auto* p = shader_->find(std::string(entry.key)); !p) {
            std::vector<std::string_view> known{"shader", "tiling", "offset"};
            for (const auto& k : shader_->properties()) known.push_back(k.name);
            reader.reportFault("its shader has no such property" + dataReader::suggestion(entry.key, known));
        } else if (p->isTexture) setTexture(p->id, assetNamed<::texture>(std::string(entry.asText())));
        else if (p->floatCount == 1) reader.readValue(entry, writableValue(p->id).floats[0]);
        else if (p->floatCount == 4) {
            ::color c;
            if (reader.readValue(entry, c)) setColor(p->id, c);
        } else {
            vector3 v;
            vector2 flat;
            if (p->floatCount == 3 ? reader.readValue(entry, v) : reader.readValue(entry, flat))
                setVector(p->id, p->floatCount == 3 ? v : vector3{flat.x, flat.y, 0});
        }
    }
    return true;  // its faults are named; the rest of it holds
}

static const folderToCheck checkedMaterials("materials", [](const std::string& file) { assetNamed<material>(file); });

ref<material> makeMaterial(ref<shader> s) {
    const auto made = asset::make<material>("own material");
    made->setShader(s);
    return made;
}
