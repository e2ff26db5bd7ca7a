#include "platform/graphics/inside/batches.h"
#include "platform/scene/inside/dataReader.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

unsigned material::changes_ = 0;

void material::markChanged() { lastChange_ = ++changes_, batches::invalidate(*this); }
void material::setShader(ref<::shader> s) { shader_ = s, markChanged(); }
const material::value* material::find(int number) const {
    for (const value& v : values_) if (v.number == number) return &v;
    return nullptr;
}
material::value& material::edit(int number) {
    markChanged();
    if (const value* v = find(number)) return const_cast<value&>(*v);
    values_.push_back({number, {}, {}});
    return values_.back();
}
bool material::has(propertyName p) const { return shader_ && shader_->find(p); }

float material::number(propertyName p) const { return has(p) ? color(p).r : 0; }
void material::setNumber(propertyName p, float f) { if (has(p)) edit(p).numbers[0] = f; }
color material::color(propertyName p) const {
    if (!has(p)) return color::white;
    const value* written = find(p);
    const float* n = written ? written->numbers : shader_->find(p)->value;
    return {n[0], n[1], n[2], n[3]};
}
void material::setColor(propertyName p, ::color c) {
    if (!has(p)) return;
    float* n = edit(p).numbers;
    n[0] = c.r, n[1] = c.g, n[2] = c.b, n[3] = c.a;
}
vector3 material::vector(propertyName p) const {
    const ::color c = has(p) ? color(p) : ::color{0, 0, 0, 0};
    return {c.r, c.g, c.b};
}
void material::setVector(propertyName p, vector3 v) { if (has(p)) setColor(p, {v.x, v.y, v.z, 0}); }
ref<texture> material::texture(propertyName p) const {
    const value* v = find(p);
    return v && has(p) ? v->texture : ref<::texture>();
}
void material::setTexture(propertyName p, ref<::texture> t) { if (has(p)) edit(p).texture = t; }
void material::setTextureScale(vector2 s) { scale_ = s, markChanged(); }
void material::setTextureOffset(vector2 o) { offset_ = o, markChanged(); }
void material::copyFrom(const material& o) {
    values_ = o.values_, scale_ = o.scale_, offset_ = o.offset_;
    setShader(o.shader_);
}
bool material::looksLike(const material& o) const {
    const auto textureFrame = [](const material& m) { return std::array{m.scale_.x, m.scale_.y, m.offset_.x, m.offset_.y}; };
    if (shader_ != o.shader_ || !shader_ || textureFrame(*this) != textureFrame(o)) return false;
    return std::ranges::all_of(shader_->properties(), [&](const shader::property& p) {
        if (p.isTexture) return texture(p.number) == o.texture(p.number);
        const value *ownValue = find(p.number), *otherValue = o.find(p.number);
        const float *a = ownValue ? ownValue->numbers : p.value, *b = otherValue ? otherValue->numbers : p.value;
        return std::equal(a, a + p.size, b);
    });
}
bool material::load(const std::string& path) {
    dataReader reader(file());
    const dataNode* top = nullptr;
    for (const std::string& at : {path, dataFolder() + "/materials/" + file(), dataFolder() + "/materials/" + file() + ".json"})
        if (!top && fileExists(at)) top = reader.read(at);
    if (!top) {
        shader_ = shaderNamed("standard");
        return standIn("material " + file() + " is missing; a plain surface takes its place");
    }
    const dataNode* named = top->find("shader");
    shader_ = shaderNamed(named ? std::string(named->asText()) : "standard");
    for (const dataNode& part : *top) {
        const dataReader::within w(reader, part.key);
        if (part.key == "shader") continue;
        if (part.key == "tiling") reader.take(part, scale_);
        else if (part.key == "offset") reader.take(part, offset_);
        else if (const auto* p = shader_->find(std::string(part.key)); !p) {
            std::vector<std::string_view> known{"shader", "tiling", "offset"};
            for (const auto& k : shader_->properties()) known.push_back(k.name);
            reader.fault("its shader has no such property" + dataReader::suggestion(part.key, known));
        } else if (p->isTexture) setTexture(p->number, assetNamed<::texture>(std::string(part.asText())));
        else if (p->size == 1) reader.take(part, edit(p->number).numbers[0]);
        else if (p->size == 4) {
            ::color c;
            if (reader.take(part, c)) setColor(p->number, c);
        } else {
            vector3 v;
            vector2 flat;
            if (p->size == 3 ? reader.take(part, v) : reader.take(part, flat)) setVector(p->number, p->size == 3 ? v : vector3{flat.x, flat.y, 0});
        }
    }
    return true;                              // its faults are named; the rest of it holds
}

static const checkedFolder checkedMaterials("materials", [](const std::string& file) { assetNamed<material>(file); });

ref<material> makeMaterial(ref<shader> s) {
    const auto made = asset::make<material>("own material");
    made->setShader(s);
    return made;
}
