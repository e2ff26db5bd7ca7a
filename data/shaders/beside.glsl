// For those who share the screen: whoever stands right before another one's camera is left out there in dots, and hides nothing.
uniform vec4 _Color;         // 1 1 1 1
uniform sampler2D _Texture;  // white
uniform float _Shine;        // 0
uniform float _Nearest;      // 1.3
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.shine = _Shine;
#ifndef SHADOW
    ivec2 p = ivec2(gl_FragCoord.xy) & 3;
    const float order[16] = float[16](0.5, 8.5, 2.5, 10.5, 12.5, 4.5, 14.5, 6.5, 3.5, 11.5, 1.5, 9.5, 15.5, 7.5, 13.5, 5.5);
    if (order[p.y * 4 + p.x] / 16.0 > smoothstep(0.5, 1.0, distance(eye.xyz, s.place) / _Nearest)) discard;
#endif
}
