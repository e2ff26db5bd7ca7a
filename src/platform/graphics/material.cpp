#include "platform/graphics/material.h"

void material::setShader(ref<::shader> s) {
    shader_ = s;
    ++changes_;
}
const material::value* material::find(int number) const {
    for (const value& v : values_) if (v.number == number) return &v;
    return nullptr;
}
material::value& material::written(int number) {
    ++changes_;
    if (const value* v = find(number)) return const_cast<value&>(*v);
    values_.push_back({number, {}, {}});
    return values_.back();
}
bool material::has(propertyName p) const { return shader_ && shader_->find(p); }

/// What is written, else what the shader says, else nothing.
static const float* numbersOf(const ref<shader>& shader, const float* written, int number) {
    static constexpr float nothing[4] = {};
    const auto* declared = shader ? shader->find(number) : nullptr;
    return !declared ? nothing : written ? written : declared->value;
}
float material::number(propertyName p) const {
    const value* v = find(p);
    return numbersOf(shader_, v ? v->numbers : nullptr, p)[0];
}
void material::setNumber(propertyName p, float f) { if (has(p)) written(p).numbers[0] = f; }
color material::color(propertyName p) const {
    if (!has(p)) return color::white;
    const value* v = find(p);
    const float* n = numbersOf(shader_, v ? v->numbers : nullptr, p);
    return {n[0], n[1], n[2], n[3]};
}
void material::setColor(propertyName p, ::color c) {
    if (!has(p)) return;
    float* n = written(p).numbers;
    n[0] = c.r, n[1] = c.g, n[2] = c.b, n[3] = c.a;
}
vector3 material::vector(propertyName p) const {
    const value* v = find(p);
    const float* n = numbersOf(shader_, v ? v->numbers : nullptr, p);
    return {n[0], n[1], n[2]};
}
void material::setVector(propertyName p, vector3 v) { if (has(p)) setColor(p, {v.x, v.y, v.z, 0}); }
ref<texture> material::texture(propertyName p) const {
    const value* v = find(p);
    return v && has(p) ? v->picture : ref<::texture>();
}
void material::setTexture(propertyName p, ref<::texture> t) { if (has(p)) written(p).picture = t; }
void material::setTextureScale(vector2 s) {
    scale_ = s;
    ++changes_;
}
void material::setTextureOffset(vector2 o) {
    offset_ = o;
    ++changes_;
}
bool material::load(const std::string&) { return true; }

ref<material> makeMaterial(ref<shader> s) {
    const auto made = asset::make<material>("own material");
    made->setShader(s);
    return made;
}
