// Covers a part of the interface from its edges inward, a little in the middle too: a view that darkens or reddens.
//! unlit transparent quads
uniform float _Middle;       // 0.25
void paint(inout surface s) {
    vec2 out_ = abs(s.at * 2.0 - 1.0);
    s.color.a *= mix(_Middle, 1.0, smoothstep(0.35, 1.25, length(out_ * out_)));
}
