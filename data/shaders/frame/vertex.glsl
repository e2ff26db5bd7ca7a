// Where every vertex goes.
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;
layout(location = 2) in vec2 place;
layout(location = 3) in vec4 tint;
layout(location = 4) in vec4 holders;      // joints; of joined meshes the number of the thing; of flat quads the rectangle that cuts them
layout(location = 5) in vec4 holds;
layout(location = 6) in vec4 outward;      // the normal, smooth over edges
layout(location = 7) in vec4 rowX;         // of the object's matrix; with joints the first number is their start
layout(location = 8) in vec4 rowY;
layout(location = 9) in vec4 rowZ;
layout(location = 10) in vec4 objectTint;
uniform vec4 _TextureFrame;                // how often the texture repeats, and where it begins

out vec2 at;
out vec4 color;
out vec3 worldPlace, worldNormal, ownPlace, ownNormal;

#if defined QUADS
uniform mat4 toPicture;
uniform float alpha;
flat out vec4 cut;
out vec2 flatPlace;
void main() {
    gl_Position = toPicture * vec4(position.xy, 0, 1);
    at = place;
    color = vec4(tint.rgb, tint.a * alpha);
    cut = holders;
    flatPlace = position.xy;
}
#elif defined PICTURE
void main() {                              // one triangle that covers all
    at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(at * 2.0 - 1.0, 1, 1);
    color = vec4(1);
}
#elif defined SPRITE
void main() {
    gl_Position = toClip * vec4(position, 1);
    at = place * _TextureFrame.xy + _TextureFrame.zw;
    color = tint;
    worldPlace = ownPlace = position;
    worldNormal = ownNormal = -eyeForward.xyz;
}
#else
#ifdef JOINTS
uniform highp sampler2D joints;            // three texels each: the rows of its matrix
void addJoint(int joint, float hold, inout vec4 x, inout vec4 y, inout vec4 z) {
    int texel = joint * 3, row = textureSize(joints, 0).x;
    ivec2 first = ivec2(texel % row, texel / row);
    x += hold * texelFetch(joints, first, 0);
    y += hold * texelFetch(joints, first + ivec2(1, 0), 0);
    z += hold * texelFetch(joints, first + ivec2(2, 0), 0);
}
#endif
#ifdef JOINED
struct thing { vec4 x, y, z, tint; };      // as the rows and the tint above
layout(std140) uniform things { thing all[256]; };
#endif
uniform float _Outline;
void main() {
    vec4 x = rowX, y = rowY, z = rowZ, ownTint = objectTint;
#ifdef JOINED
    thing own = all[int(holders.x)];
    x = own.x, y = own.y, z = own.z, ownTint = own.tint;
#endif
#ifdef JOINTS
    int start = int(rowX.x);
    x = y = z = vec4(0);
    addJoint(start + int(holders.x), holds.x, x, y, z);
    addJoint(start + int(holders.y), holds.y, x, y, z);
    addJoint(start + int(holders.z), holds.z, x, y, z);
    addJoint(start + int(holders.w), holds.w, x, y, z);
#endif
    vec4 p = vec4(position, 1);
    worldPlace = vec3(dot(x, p), dot(y, p), dot(z, p));
    vec3 size = sqrt(x.xyz * x.xyz + y.xyz * y.xyz + z.xyz * z.xyz), inverseSquare = 1.0 / max(size * size, vec3(1e-12));
    vec3 n = normal.xyz * inverseSquare;   // stays upright on stretched objects
    worldNormal = vec3(dot(x.xyz, n), dot(y.xyz, n), dot(z.xyz, n));
    ownPlace = position * size;
    ownNormal = normal.xyz;
#ifdef OUTLINE
    vec3 o = outward.xyz * inverseSquare;
    worldPlace += normalize(vec3(dot(x.xyz, o), dot(y.xyz, o), dot(z.xyz, o)) + vec3(0, 1e-9, 0)) * _Outline;
#endif
#ifdef SHADOW
    gl_Position = toShadow * vec4(worldPlace, 1);
#else
    gl_Position = toClip * vec4(worldPlace, 1);
#endif
    at = place * _TextureFrame.xy + _TextureFrame.zw;
    color = tint * ownTint;
}
#endif
