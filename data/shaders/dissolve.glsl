// Burns away as `_Amount` goes from 0 to 1, in the order of the texture's brightness or, without one, in patches.
uniform vec4 _Color;               // 1 1 1 1
uniform sampler2D _Texture;        // white
uniform float _Square;            // 0
uniform float _Amount;             // 0
uniform sampler2D _DissolveTexture; // white
uniform vec4 _DissolveColor;       // 1 0.5 0.1 1
uniform float _DissolveColorAlpha; // 1
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= squares(s, _Square);
    float last = texture(_DissolveTexture, s.at).r;
    if (last > 0.998) last = clamp(0.65 * noise(s.ownPlace * 7.0) + 0.35 * noise(s.ownPlace * 23.0), 0.0, 1.0) * 0.8 + 0.1;
    float left = last - _Amount;
    if (left < 0.0 && _Amount > 0.0) discard;
    float edge = _Amount > 0.0 ? 1.0 - smoothstep(0.0, 0.07, left) : 0.0;
    s.glow = _DissolveColor.rgb * edge * _DissolveColorAlpha;
    s.color.rgb *= 1.0 - edge;
}
