// A soft round speck, for sparks, smoke and dust.
//! unlit transparent
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.a *= 1.0 - smoothstep(0.1, 0.5, distance(s.at, vec2(0.5)));
}
