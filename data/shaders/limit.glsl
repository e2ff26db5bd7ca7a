// A border that shows itself only to whoever comes near: a net of light in the air.
//! transparent
//! unlit
uniform vec4 _Color;         // 1 1 1 0.45
uniform float _Square;       // 1
uniform float _Reach;        // 11
void paint(inout surface s) {
    vec3 n = abs(s.ownNormal);
    vec2 p = (n.x > n.y && n.x > n.z ? s.ownPlace.zy : n.y > n.z ? s.ownPlace.xz : s.ownPlace.xy) / _Square;
    vec2 soft = max(fwidth(p), vec2(1e-4)), line = abs(fract(p - 0.5) - 0.5);
    vec2 wide = 1.0 - smoothstep(vec2(0.01), vec2(0.01) + soft * 1.5, line);
    float near = 1.0 - smoothstep(_Reach * 0.25, _Reach, distance(eye.xyz, s.place));
    s.color *= _Color;
    s.color.a *= near * (0.06 + max(wide.x, wide.y) * clamp(0.35 / max(soft.x, soft.y), 0.0, 1.0));
}
