// Masonry or planks: rows of blocks, each a little lighter or darker than the next.
uniform vec4 _Color;         // 1 1 1 1
uniform vec4 _Block;         // 0.9 0.45 0.5 0
uniform float _Joint;        // 0.2
void paint(inout surface s) {
    vec3 n = abs(s.ownNormal);
    vec2 p = (n.x > n.y && n.x > n.z ? s.ownPlace.zy : n.y > n.z ? s.ownPlace.xz : s.ownPlace.xy) / _Block.xy;
    vec2 soft = max(fwidth(p), vec2(1e-4));
    float row = floor(p.y);
    p.x += row * _Block.z;
    vec2 edge = abs(fract(p) - 0.5) - 0.5 + 0.012 / _Block.xy, line = clamp(edge / soft + 0.5, 0.0, 1.0);
    float far = clamp(0.4 / max(soft.x, soft.y), 0.0, 1.0);
    s.color *= _Color;
    s.color.rgb *= 1.0 + (random(ivec2(floor(p))) - 0.5) * 0.12 * far - max(line.x, line.y) * _Joint * far;
    s.shine = 0.05;
}
