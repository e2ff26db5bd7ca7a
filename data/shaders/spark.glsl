// A soft round speck that adds its light: for sparks, flames and magic.
//! unlit adds
uniform vec4 _Color;         // 1 1 1 1
void paint(inout surface s) {
    s.color *= _Color;
    s.color.a *= 1.0 - smoothstep(0.05, 0.5, distance(s.at, vec2(0.5)));
}
