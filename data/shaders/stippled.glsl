// Fades in dots: for whoever stands too close to the camera.
//! mesh joints joined shadow jointShadow joinedShadow
uniform vec4 _Color;              // 1 1 1 1
uniform sampler2D _Texture;       // white
uniform float _Square;            // 0
uniform float _TransparentAmount; // 1
uniform float _StippleSize;       // 1
void paint(inout surface s) {
    s.color *= _Color * texture(_Texture, s.at);
    s.color.rgb *= squares(s, _Square);
    showInDots(_TransparentAmount, max(_StippleSize, 1.0));
}
