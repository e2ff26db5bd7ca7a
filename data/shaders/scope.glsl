// What a scope leaves of the view: a round hole with a cross of hair and its marks.
//! unlit transparent
uniform float _Radius;       // 0.46
uniform float _Width;        // 0.0016
float line(float away, float width) { return 1.0 - smoothstep(width * 0.5, width * 0.5 + fwidth(away), abs(away)); }
void paint(inout surface s) {
    vec2 perUnit = vec2(length(vec2(dFdx(s.at.x), dFdy(s.at.x))), length(vec2(dFdx(s.at.y), dFdy(s.at.y))));
    vec2 p = (s.at - 0.5) * vec2(perUnit.y / perUnit.x, 1.0);        // heights of the element from its middle
    float far = length(p);
    float rim = smoothstep(_Radius * 0.86, _Radius, far);
    float thick = far > _Radius * 0.55 ? 3.0 : 1.0;
    float hair = max(line(p.x, _Width * thick), line(p.y, _Width * thick)) * step(0.012, far);
    float marks = 0.0;
    for (int i = 1; i < 5; ++i) marks = max(marks, line(p.y + 0.05 * float(i), _Width) * step(abs(p.x), 0.014 - 0.002 * float(i)));
    s.color.a *= max(rim, max(hair, marks) * 0.9);
    if (far < 0.0035) s.color = vec4(0.9, 0.15, 0.1, 1.0);
}
