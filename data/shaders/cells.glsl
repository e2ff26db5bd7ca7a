// An image laid with the square tiles of another one, which has them side by side from dark to bright.
//! unlit
uniform sampler2D _Texture;  // white
uniform sampler2D _SprTex;   // white
uniform vec4 BlockCount;     // 160 90 0 0
uniform vec4 BlockSize;      // 0.00625 0.0111111 0 0
uniform vec4 _TintColor;     // 1 1 1 1
uniform vec4 _Color;         // 1 1 1 1
void paint(inout surface s) {
    vec2 block = floor(s.at * BlockCount.xy), inside = fract(s.at * BlockCount.xy);
    vec4 seen = texture(_Texture, (block + 0.5) * BlockSize.xy);
    vec2 size = vec2(textureSize(_SprTex, 0));
    float tiles = max(floor(size.x / size.y), 1.0), tile = min(floor(dot(seen.rgb, vec3(0.299, 0.587, 0.114)) * tiles), tiles - 1.0);
    s.color = vec4(seen.rgb, 1) * textureLod(_SprTex, vec2((tile + inside.x) / tiles, inside.y), 0.0) * _Color * _TintColor;
    s.color.a = 1.0;
}
