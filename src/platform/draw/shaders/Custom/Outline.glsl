// An inverted hull outline: draws the back faces, expanded by a few pixels along the normals.
#pragma draw opaque _CullMode=1
uniform vec4 _Color = vec4(1, 0.6, 0, 1);

#ifdef VERTEX
const float WidthPx = 3;
const float DepthOffset = 0.05;   // metres; without it folds such as lips and eyelids would get outlines too
void main() {
    vec4 clip = clipPosition();
    vec2 screenNormal = (_ViewProjection * vec4(worldNormal(), 0)).xy * _Size.xy;
    clip.xy += normalize(screenNormal + vec2(1e-6)) * 2 * WidthPx * _Size.zw * clip.w;
    vec3 world = worldPosition();
    vec4 behind = _ViewProjection * vec4(world + viewDirection(world) * DepthOffset, 1);
    clip.z = behind.z / behind.w * clip.w;
    gl_Position = clip;
}
#endif

#ifdef FRAGMENT
void main() { emit(_Color); }
#endif
