// The surface of a pool: one looks into it from above, less and less the flatter one looks, and small waves glitter on it.
//! transparent
uniform vec4 _Color;         // 0.1 0.46 0.55 0.5
void paint(inout surface s) {
    s.color *= _Color;
    vec3 small = s.place * 6.0 + eye.w * 0.9, wide = s.place * 0.8 - eye.w * 0.25;
    vec3 waves = vec3(noise(small) + noise(wide), noise(small + 17.0) + noise(wide + 5.0), noise(small + 41.0) + noise(wide + 11.0)) - 1.0;
    s.normal = normalize(s.normal + waves * 0.14);
    vec3 toEye = normalize(eye.xyz - s.place);
    float flatness = pow(1.0 - abs(dot(toEye, s.normal)), 3.0);
    vec3 mirrored = reflect(-toEye, s.normal);
    s.color = mix(s.color, vec4(sky(mirrored), 0.92), flatness * 0.8);
    s.glow = min(sunLight.rgb, vec3(1)) * pow(max(dot(mirrored, sunWay.xyz), 0.0), 500.0) * 0.7;
}
