// Covers the view of who dives: in the colour of the water, as bright as what light comes from above.
//! unlit transparent quads
void paint(inout surface s) {
    vec3 light = toLight(skyHorizon.rgb) * eyeRight.w + sunLight.rgb * max(sunWay.y, 0.0);
    s.color.rgb = toColor(gentle(toLight(s.color.rgb) * light));
}
