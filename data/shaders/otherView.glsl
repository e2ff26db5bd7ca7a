// Shows the part of another camera's picture that lies in the same place of the screen.
//! unlit bothSides
uniform sampler2D _Texture;  // white
void paint(inout surface s) { s.color = texture(_Texture, s.pixel); }
