// A beam of light: bright along its middle, and something flows in it.
//! unlit transparent
uniform vec4 _TintColor;     // 1 1 1 1
uniform sampler2D _Texture;  // white
void paint(inout surface s) {
    float side = abs(s.at.y - 0.5) * 2.0;
    s.color *= _TintColor * texture(_Texture, s.at);
    s.color.rgb += vec3(0.6) * (1.0 - smoothstep(0.0, 0.3, side));
    s.color.a *= 1.0 - smoothstep(0.5, 1.0, side);
}
