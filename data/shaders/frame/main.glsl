#if defined SHADOW
void main() {
    surface s = surface(at, color, vec3(0), 0.0, worldNormal, worldPlace, ownPlace, ownNormal, vec2(0));
    paint(s);
    if (s.color.a < 0.5) discard;
}
#elif defined QUADS || defined PICTURE
#ifdef QUADS
flat in vec4 cut;
in vec2 flatPlace;
#endif
void main() {
    surface s = surface(at, color, vec3(0), 0.0, vec3(0, 0, -1), vec3(0), vec3(0), vec3(0), gl_FragCoord.xy / measures.xy);
    paint(s);
#ifdef QUADS                                   // after the textures: those need their neighbours, too
    if (flatPlace.x < cut.x || flatPlace.y < cut.y || flatPlace.x > cut.z || flatPlace.y > cut.w) discard;
#endif
    result = vec4(s.color.rgb + s.glow, clamp(s.color.a, 0.0, 1.0));
}
#else
#ifdef LIT
uniform highp sampler2DShadow shadows;
float sunlight(vec3 place, vec3 normal) {
    vec4 p = toShadow * vec4(place + normal * 0.05, 1);
    vec3 on = p.xyz * 0.5 + 0.5;
    float rim = smoothstep(0.9, 1.0, max(abs(p.x), abs(p.y)));   // far away there are none
    if (rim >= 1.0 || on.z >= 1.0) return 1.0;
    vec2 texel = 0.75 / vec2(textureSize(shadows, 0));
    float lit = texture(shadows, on + vec3(texel.x, texel.y, 0)) + texture(shadows, on + vec3(-texel.x, texel.y, 0))
              + texture(shadows, on + vec3(texel.x, -texel.y, 0)) + texture(shadows, on + vec3(-texel.x, -texel.y, 0));
    return mix(1.0, mix(lit * 0.25, 1.0, rim), sunWay.w);
}
vec3 lightOn(surface s, vec3 own) {
    vec3 toEye = normalize(eye.xyz - s.place);
    vec3 sum = mix(mix(ground.rgb, skyHorizon.rgb, 0.35), mix(skyAbove.rgb, skyHorizon.rgb, 0.5), s.normal.y * 0.5 + 0.5);
    sum = mix(vec3(dot(sum, vec3(0.3, 0.5, 0.2))), sum, 0.6);
    sum = toLight(sum) * eyeRight.w * 1.25;   // from all sides
    sum *= 0.86 + 0.24 * max(dot(s.normal, toEye), 0.0);   // a little from where one looks, or in the shade nothing has a form
    sum *= own;
    float facing = dot(s.normal, sunWay.xyz);
    if (facing > 0.0 && sunLight.r + sunLight.g + sunLight.b > 0.0) {
        vec3 light = sunLight.rgb * sunlight(s.place, s.normal);
        sum += light * facing * own;
        if (s.shine > 0.0) sum += light * s.shine * pow(max(dot(s.normal, normalize(toEye + sunWay.xyz)), 0.0), 8.0 + 120.0 * s.shine);
    }
    int count = int(measures.w);
    for (int i = 0; i < count; ++i) {
        vec3 d = lamps[i].place.xyz - s.place;
        float far = length(d), near = clamp(1.0 - far / lamps[i].place.w, 0.0, 1.0);
        if (near <= 0.0) continue;
        d /= max(far, 1e-4);
        float strength = near * near * max(dot(s.normal, d), 0.0);
        if (lamps[i].light.w >= -1.0) strength *= smoothstep(lamps[i].light.w, mix(lamps[i].light.w, 1.0, 0.3), -dot(d, lamps[i].way.xyz));
        sum += lamps[i].light.rgb * strength * own;
    }
    return sum;
}
#endif
void main() {
    vec3 n = normalize(worldNormal + vec3(0, 1e-9, 0));
    if (!gl_FrontFacing) n = -n;
    surface s = surface(at, color, vec3(0), 0.0, n, worldPlace, ownPlace, ownNormal, gl_FragCoord.xy / measures.xy);
    paint(s);
#ifdef OUTLINE
    s.color = _OutlineColor, s.glow = vec3(0);
#elif defined LIT
    s.color.rgb = toColor(gentle(lightOn(s, toLight(clamp(s.color.rgb, 0.0, 1.0)))));
#endif
    float depth = clamp((distance(eye.xyz, s.place) - haze.w) * measures.z, 0.0, 1.0);
#ifdef ADDS
    result = vec4((s.color.rgb + s.glow) * (1.0 - depth), clamp(s.color.a, 0.0, 1.0));
#else
    result = vec4(mix(s.color.rgb + s.glow, haze.rgb, depth * (2.0 - depth) * 0.9), clamp(s.color.a, 0.0, 1.0));
#ifndef TRANSPARENT
    result.a = 1.0;
#endif
#endif
}
#endif
