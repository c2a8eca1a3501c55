// A translucent tube that is more opaque toward its silhouette, so the body shows through. _ScaleFactor scales its radius.
#pragma draw transparent _CullMode=2
uniform vec4 _Color = vec4(1);
uniform float _ScaleFactor = 1;

#ifdef VERTEX
out float edge;
void main() {
    gl_Position = _ViewProjection * (_Object * vec4(position.xy * _ScaleFactor, position.z, 1));
    edge = 1 - abs(dot(normalize(worldNormal()), viewDirection(worldPosition())));
}
#endif

#ifdef FRAGMENT
in float edge;
void main() { emit(vec4(_Color.rgb, _Color.a * mix(0.45, 1, edge * edge))); }
#endif
