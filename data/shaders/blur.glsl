// What lies behind a part of the interface, out of focus by so many pixels; the part's own colour covers it by its alpha.
//! behind unlit quads
uniform sampler2D _Texture;  // white
uniform float _Size;         // 0
void paint(inout surface s) {
    vec2 size = vec2(textureSize(behind, 0)), middle = (gl_FragCoord.xy - behindFrom) / size;
    float reach = max(_Size, 0.0), blurred = log2(max(reach, 1.0));
    vec3 sum = textureLod(behind, middle, blurred).rgb;
    for (int i = 0; i < 12; ++i) {
        float angle = float(i) * 2.39996, far = sqrt((float(i) + 1.0) / 12.0) * reach * 2.0;
        sum += textureLod(behind, middle + vec2(cos(angle), sin(angle)) * far / size, blurred).rgb;
    }
    vec4 own = s.color * texture(_Texture, s.at);
    s.color = vec4(mix(sum / 13.0, own.rgb, clamp(own.a, 0.0, 1.0)), 1);
}
