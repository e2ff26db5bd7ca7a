// An image in large blocks. BlockCount: how many across and up; BlockSize: 1 by that.
//! unlit
uniform sampler2D _Texture;  // white
uniform vec4 BlockCount;     // 128 72 0 0
uniform vec4 BlockSize;      // 0.0078125 0.0138889 0 0
uniform vec4 _TintColor;     // 1 1 1 1
void paint(inout surface s) {
    vec2 middle = (floor(s.at * BlockCount.xy) + 0.5) * BlockSize.xy;
    s.color = texture(_Texture, middle) * _TintColor;
}
