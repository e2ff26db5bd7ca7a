// Like standard, for leaves and cloth: the back shows too.
//! bothSides
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Shine;        // 0
uniform vec4 _Glow;          // 0 0 0 0
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.glow = _Glow.rgb;
    s.shine = _Shine;
}
