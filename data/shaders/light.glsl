// A surface that adds its light to what lies behind: beams, holograms.
//! unlit adds bothSides
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
void paint(inout surface s) { s.color *= _Color * texture(_Texture, s.at); }
