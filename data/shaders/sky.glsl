// Behind everything.
//! unlit
void paint(inout surface s) {
    vec2 p = s.at * 2.0 - 1.0;
    vec3 way = normalize(eyeForward.xyz + eyeRight.xyz * p.x + eyeUp.xyz * p.y);
    vec3 c = sky(way);
    if (way.y > 0.02) {                    // thin clouds, far above and drifting
        vec3 on = vec3(way.xz / (way.y + 0.12) * 1.3 + eye.w * 0.004, eye.w * 0.01);
        float cloud = noise(on) * 0.6 + noise(on * vec3(2.6, 2.6, 1) + 7.0) * 0.28 + noise(on * vec3(6.3, 6.3, 1)) * 0.12;
        vec3 lit = mix(haze.rgb, vec3(1), 0.65) * min(1.0, dot(sunLight.rgb, vec3(0.5)));
        c = mix(c, lit, smoothstep(0.45, 0.85, cloud) * smoothstep(0.02, 0.3, way.y) * 0.6);
    }
    s.color = vec4(c, 1);
}
