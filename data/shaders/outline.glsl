// A solid surface with a line around it, so many metres wide.
//! outlined mesh joined shadow joinedShadow outline
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Square;       // 0
uniform float _Shine;        // 0
uniform float _Unlit;        // 0  1: as bright as its colour, whatever the light
uniform float _Outline;      // 0.02
uniform vec4 _OutlineColor;  // 1 0.8 0.2 1
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= squares(s, _Square);
    s.shine = _Shine;
    s.glow = s.color.rgb * _Unlit;
    s.color.rgb -= s.glow;
}
