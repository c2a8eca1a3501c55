// An inverted hull outline: draws the back faces, expanded by a few pixels along the normals. A closed mesh hides all but the rim of its
// hull. One that is open, such as a wall seen from behind, needs an invisible outline of width 0 before it, whose depth does the same.
#pragma draw overlay _ZWrite=1 _ZTest=4 _CullMode=1
uniform vec4 _Color = vec4(1, 0.6, 0, 1);
uniform float _WidthPx = 3;

#ifdef VERTEX
const float DepthOffset = 0.05;   // metres; without it folds such as lips and eyelids would get outlines too
void main() {
    vec4 clip = clipPosition();
    if (_WidthPx > 0) {
        vec2 screenNormal = (_ViewProjection * vec4(worldNormal(), 0)).xy * _Size.xy;
        clip.xy += normalize(screenNormal + vec2(1e-6)) * 2 * _WidthPx * _Size.zw * clip.w;
        vec3 world = worldPosition();
        vec4 behind = _ViewProjection * vec4(world + viewDirection(world) * DepthOffset, 1);
        clip.z = behind.z / behind.w * clip.w;
    }
    gl_Position = clip;
}
#endif

#ifdef FRAGMENT
void main() { result = _Color; }   // emit would discard pixels without opacity
#endif
