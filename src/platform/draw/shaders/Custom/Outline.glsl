// The back of the object, grown by some pixels: what looks out from behind it is its outline.
#pragma draw opaque _CullMode=1
uniform vec4 _Color = vec4(1, 0.6, 0, 1);

#ifdef VERTEX
const float Pixels = 3;
const float Back = 0.05;   // metres behind the surface, or folds such as mouth and lids would show lines too
void main() {
    vec4 at = clipPosition();
    vec2 way = (_ViewProjection * vec4(worldNormal(), 0)).xy * _Size.xy;
    at.xy += normalize(way + vec2(1e-6)) * 2 * Pixels * _Size.zw * at.w;
    vec3 world = worldPosition();
    vec4 behind = _ViewProjection * vec4(world + lookAt(world) * Back, 1);
    at.z = behind.z / behind.w * at.w;
    gl_Position = at;
}
#endif

#ifdef FRAGMENT
void main() { emit(_Color); }
#endif
