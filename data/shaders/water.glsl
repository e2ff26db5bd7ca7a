// The surface of a pool: one looks into it from above, less and less the flatter one looks, and small waves glitter on it.
//! transparent
uniform vec4 _Color;         // 0.1 0.46 0.55 0.5
void paint(inout surface s) {
    s.color *= _Color;
    vec3 at = vec3(s.place * 1.6 + vec3(0, eye.w * 0.35, 0)), slow = vec3(s.place * 0.6 - vec3(eye.w * 0.2, 0, eye.w * 0.1));
    vec3 waves = vec3(noise(at) + noise(slow), noise(at + 17.0) + noise(slow + 5.0), noise(at + 41.0) + noise(slow + 11.0)) - 1.0;
    s.normal = normalize(s.normal + waves * 0.16);
    vec3 toEye = normalize(eye.xyz - s.place);
    float flatness = pow(1.0 - abs(dot(toEye, s.normal)), 3.0);
    s.color = mix(s.color, vec4(sky(reflect(-toEye, s.normal)), 0.92), flatness * 0.8);
    s.shine = 0.9;
}
