// As bright as its colour, whatever the light.
//! unlit mesh shadow joinedShadow sprite
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Unlit;        // 1  what is drawn with a line around it instead stays as bright
void paint(inout surface s) { s.color *= _Color * texture(_Texture, s.at); }
