// The body of the gizmo shaders. The including file may define
//   RESHAPE      a function (inout vec3 position, inout vec3 normal) that changes each vertex in model space;
//   RING_CENTER  the centre of a ring, whose far half is then faded by _CullAlphaScale.
uniform vec4 _Color = vec4(1);
uniform int _IsLit = 1;
uniform vec4 _LightDir = vec4(0, 0, 1, 0);
uniform float _LightIntensity = 1;
uniform vec4 _CamLook = vec4(0, 0, 1, 0);
uniform int _OrthoCam;
uniform float _CullAlphaScale;

#ifdef VERTEX
out vec3 world, surfaceNormal;
out vec4 tint;
void main() {
    vec3 modelPosition = position, modelNormal = normal;
#ifdef RESHAPE
    RESHAPE(modelPosition, modelNormal);
#endif
    world = (_Object * vec4(modelPosition, 1)).xyz;
    surfaceNormal = _Normals * modelNormal;
    tint = color * _Color;
    gl_Position = _ViewProjection * vec4(world, 1);
}
#endif

#ifdef FRAGMENT
in vec3 world, surfaceNormal;
in vec4 tint;

void main() {
    vec4 shaded = tint;
    if (_IsLit == 1 && surfaceNormal != vec3(0)) {
        // Lit from both sides, because flat handles are drawn without culling.
        float diffuse = abs(dot(normalize(surfaceNormal), _LightDir.xyz));
        shaded.rgb = min(tint.rgb * mix(0.4, 0.9, diffuse) * _LightIntensity, 1);
    }
#ifdef RING_CENTER
    // The same test as for hovering, so that whatever is visible can be grabbed. The margin keeps a ring that an orthographic camera
    // sees face on from breaking up into noise.
    vec3 sight = _OrthoCam == 1 ? _CamLook.xyz : normalize(world - _EyePosition.xyz);
    if (dot(normalize(world - RING_CENTER.xyz), sight) > -1e-4) shaded.a *= _CullAlphaScale;
#endif
    emit(shaded);
}
#endif
