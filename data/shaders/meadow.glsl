// Grass seen from where people stand: no lines, only softly lighter and darker places.
uniform vec4 _Color;         // 1 1 1 1
void paint(inout surface s) {
    vec3 p = vec3(s.place.x, 0.0, s.place.z);
    float wide = noise(p * 0.16), near = noise(p * 0.9 + 7.0);
    s.color *= _Color;
    s.color.rgb *= mix(vec3(0.86, 0.9, 0.84), vec3(1.1, 1.06, 0.98), wide * 0.65 + near * 0.35);
}
