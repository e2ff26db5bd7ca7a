// An image as a drawing: lines where it changes, paper elsewhere.
//! unlit
uniform sampler2D _Texture;  // white
uniform vec4 _Color;         // 0.97 0.95 0.9 1
uniform vec4 _InkColor;      // 0.1 0.12 0.2 1
float brightness(vec2 at) { return dot(texture(_Texture, at).rgb, vec3(0.299, 0.587, 0.114)); }
void paint(inout surface s) {
    vec2 dot_ = 1.2 / vec2(textureSize(_Texture, 0));
    float across = brightness(s.at + vec2(dot_.x, 0)) - brightness(s.at - vec2(dot_.x, 0)), up = brightness(s.at + vec2(0, dot_.y)) - brightness(s.at - vec2(0, dot_.y));
    float line = smoothstep(0.04, 0.16, length(vec2(across, up))), shade = 0.45 - 0.45 * smoothstep(0.15, 0.45, brightness(s.at));
    s.color = vec4(mix(_Color.rgb, _InkColor.rgb, max(line, shade)), 1);
}
