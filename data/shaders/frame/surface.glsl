// What `paint` of a shader finds and leaves. Colours are as people see them, not as light adds up.
struct surface {
    vec2 at;           // on the texture
    vec4 color;        // first that of vertex and object
    vec3 glow;         // its own light, on top
    float shine;       // 0 dull, 1 like polish
    vec3 normal;       // in the world
    vec3 place;        // in the world
    vec3 ownPlace, ownNormal;   // in the object's frame, in metres
    vec2 pixel;        // on the picture, from 0 to 1
};
in vec2 at;
in vec4 color;
in vec3 worldPlace, worldNormal, ownPlace, ownNormal;
out vec4 result;

vec3 toLight(vec3 c) { return c * c * (c * 0.305306 + 0.682171) + c * 0.012523; }
vec3 toColor(vec3 l) { return max(1.055 * pow(max(l, vec3(0)), vec3(0.416667)) - 0.055, vec3(0)); }
/// Bright light fades into white, not into a hard edge.
vec3 gentle(vec3 l) { return mix(l, 1.0 - 0.35 * exp((0.65 - l) / 0.35), step(0.65, l)); }
/// From 0 to 1, for whole numbers and so alike on each card: the last digits of a sine, say, are not.
const uvec3 steps = uvec3(2654435761u, 2246822519u, 3266489917u);
vec4 random(uvec4 n) { return vec4((n ^ n >> 15u) * 668265263u >> 8u) / 16777215.0; }
float random(ivec2 p) { return random(uvec4(uint(p.x) * steps.x ^ uint(p.y) * steps.y)).x; }
/// Smooth noise, 0 to 1.
float noise(vec3 p) {
    vec3 i = floor(p), f = p - i;
    f = f * f * (3.0 - 2.0 * f);
    uvec3 a = uvec3(ivec3(i)) * steps, b = a + steps;
    uvec4 sides = uvec4(a.x, b.x, a.x, b.x) ^ uvec4(a.yy, b.yy);
    vec4 m = mix(random(sides ^ a.z), random(sides ^ b.z), f.z);
    vec2 n = mix(m.xz, m.yw, f.x);
    return mix(n.x, n.y, f.y);
}
/// Fades by leaving out dots so many pixels wide, so that nothing needs sorting: 1 shows all, 0 nothing. The shadow stays whole.
void showInDots(float share, float size) {
#ifndef SHADOW
    ivec2 p = ivec2(gl_FragCoord.xy / size) & 3;
    const float order[16] = float[16](0.5, 8.5, 2.5, 10.5, 12.5, 4.5, 14.5, 6.5, 3.5, 11.5, 1.5, 9.5, 15.5, 7.5, 13.5, 5.5);
    if (order[p.y * 4 + p.x] / 16.0 > share) discard;
#endif
}
/// Squares so many metres wide on every side of a thing, whatever its shape; a factor for its colour.
float squares(surface s, float size) {
    if (size <= 0.0) return 1.0;
    vec3 n = abs(s.ownNormal);
    vec2 p = (n.x > n.y && n.x > n.z ? s.ownPlace.zy : n.y > n.z ? s.ownPlace.xz : s.ownPlace.xy) / size;
    vec2 soft = max(fwidth(p), vec2(1e-4)), line = abs(fract(p - 0.5) - 0.5);
    vec2 wide = 1.0 - smoothstep(vec2(0.012), vec2(0.012) + soft * 1.5, line);
    float lines = max(wide.x, wide.y) * clamp(0.35 / max(soft.x, soft.y), 0.0, 1.0);
    vec2 side = clamp((abs(fract(p * 0.5) - 0.5) - 0.25) / soft, -0.5, 0.5);
    float fields = side.x * side.y * 2.0 * clamp(0.5 / max(soft.x, soft.y), 0.0, 1.0);
    return 1.0 + fields * 0.07 - lines * 0.16;
}
/// The sky in a direction.
vec3 sky(vec3 way) {
    vec3 c = mix(skyHorizon.rgb, skyAbove.rgb, pow(clamp(way.y, 0.0, 1.0), 0.55));
    c = mix(c, haze.rgb, exp(-abs(way.y) * 14.0) * 0.8);
    if (way.y < 0.0) c = mix(c, ground.rgb, smoothstep(0.02, 0.6, -way.y));
    float sun = max(dot(way, sunWay.xyz), 0.0);
    vec3 sunColor = toColor(sunLight.rgb / max(max(sunLight.r, max(sunLight.g, sunLight.b)), 1e-4)) * min(1.0, dot(sunLight.rgb, vec3(1)));
    return c + sunColor * (pow(sun, 1500.0) * 0.9 + pow(sun, 60.0) * 0.10 + pow(sun, 6.0) * 0.06);
}
