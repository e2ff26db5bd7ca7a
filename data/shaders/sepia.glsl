// An image as old photographs are. _Strength: 0 leaves it as it is.
//! unlit
uniform sampler2D _Texture;  // white
uniform float _Strength;     // 0.9
void paint(inout surface s) {
    vec3 seen = texture(_Texture, s.at).rgb;
    vec3 old = dot(seen, vec3(0.299, 0.587, 0.114)) * vec3(1.12, 0.94, 0.70);
    vec2 out_ = s.at - 0.5;
    s.color = vec4(mix(seen, old, _Strength) * (1.0 - 0.9 * dot(out_, out_) * _Strength), 1);
}
