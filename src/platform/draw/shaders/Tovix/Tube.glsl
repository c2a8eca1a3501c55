// A translucent tube with a dark outline, so that it shows on any colour. It starts at the object's origin, and its normals are radial.
// _ScaleFactor scales its radius.
#pragma draw transparent _ZWrite=0 _CullMode=2
uniform vec4 _Color = vec4(1);
uniform float _ScaleFactor = 1;

#ifdef VERTEX
const float Slimness = 0.7;   // drawn thinner than it is picked, to hide little of the body
out float across;   // from -1 at one edge of the silhouette to 1 at the other
void main() {
    vec3 onAxis = position - normal * dot(position, normal);
    vec3 sideways = cross(mat3(_Object) * onAxis, viewDirection(worldPosition()));
    vec3 radial = mat3(_Object) * normal;
    across = dot(radial, sideways) / max(length(radial) * length(sideways), 1e-12);
    gl_Position = _ViewProjection * (_Object * vec4(mix(onAxis, position, _ScaleFactor * Slimness), 1));
}
#endif

#ifdef FRAGMENT
in float across;
void main() {
    float pixelsFromEdge = (0.95 - abs(across)) / max(fwidth(across), 1e-4);
    float outline = 1 - smoothstep(0.5, 1.5, pixelsFromEdge);
    emit(mix(_Color, vec4(_Color.rgb * 0.18, 0.85), outline));
}
#endif
