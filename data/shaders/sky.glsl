// Behind everything.
//! unlit
void paint(inout surface s) {
    vec2 p = s.at * 2.0 - 1.0;
    s.color = vec4(sky(normalize(eyeForward.xyz + eyeRight.xyz * p.x + eyeUp.xyz * p.y)), 1);
}
