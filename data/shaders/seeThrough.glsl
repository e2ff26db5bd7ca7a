// A surface that lets everything behind it show as far as `_TransparentAmount` says.
//! transparent mesh joints sprite
uniform vec4 _Color;              // 1 1 1 1
uniform sampler2D _Texture;       // white
uniform float _Square;            // 0
uniform float _TransparentAmount; // 1
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= squares(s, _Square);
    s.color.a *= _TransparentAmount;
}
