// Walls and floors without a picture: squares of one metre on every side.
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Square;       // 1
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= squares(s, _Square);
    s.shine = 0.04;
}
