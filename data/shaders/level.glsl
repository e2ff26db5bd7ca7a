// Walls and floors without a picture: squares of one metre on every side, whatever the shape and size.
uniform vec4 _Color;         // 0.78 0.785 0.795 1
uniform sampler2D _Texture;  // white
uniform float _Square;       // 1
void paint(inout surface s) {
    vec3 n = abs(s.ownNormal);
    vec2 p = (n.x > n.y && n.x > n.z ? s.ownPlace.zy : n.y > n.z ? s.ownPlace.xz : s.ownPlace.xy) / max(_Square, 0.01);
    vec2 soft = max(fwidth(p), vec2(1e-4));
    vec2 line = abs(fract(p - 0.5) - 0.5);                              // from the nearest line
    vec2 wide = 1.0 - smoothstep(vec2(0.012), vec2(0.012) + soft * 1.5, line);
    float lines = max(wide.x, wide.y) * clamp(0.35 / max(soft.x, soft.y), 0.0, 1.0);
    vec2 half_ = clamp((abs(fract(p * 0.5) - 0.5) - 0.25) / soft, -0.5, 0.5);
    float squares = half_.x * half_.y * 2.0 * clamp(0.5 / max(soft.x, soft.y), 0.0, 1.0);
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= 1.0 + squares * 0.07 - lines * 0.16;
    s.shine = 0.04;
}
