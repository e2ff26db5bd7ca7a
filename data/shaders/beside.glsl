// For those who share the screen: whoever stands right before another one's camera is left out there in dots, and hides nothing.
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Shine;        // 0
uniform float _Nearest;      // 1.3
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.shine = _Shine;
    showInDots(smoothstep(0.5, 1.0, distance(eye.xyz, s.place) / _Nearest), 1.0);
}
