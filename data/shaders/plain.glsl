// A flat picture or colour, as it is: the interface, images drawn into images.
//! unlit transparent
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
void paint(inout surface s) { s.color *= _Color * texture(_Texture, s.at); }
