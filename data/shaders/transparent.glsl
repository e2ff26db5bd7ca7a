// Like standard, but what lies behind shows through by the colour's alpha.
//! transparent mesh
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Square;       // 0
uniform float _Shine;        // 0
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= squares(s, _Square);
    s.shine = _Shine;
}
