#pragma draw overlay _CullMode=2
// Gives the unit cylindrical torus its radii. Its inner wall lies on the axis, so the direction of each vertex comes from uv2.
uniform vec4 _TorusCenter;
uniform float _TorusCoreRadius = 1;
uniform float _TorusHrzRadius = 1;
uniform float _TorusVertRadius = 1;

#ifdef VERTEX
void resize(inout vec3 point, inout vec3 outward) {
    vec3 ring = vec3(uv2.x, 0, uv2.y);
    point = ring * _TorusCoreRadius + (point - ring) * vec3(_TorusHrzRadius, _TorusVertRadius, _TorusHrzRadius);
}
#endif

#define RESHAPE resize
#define RING_CENTER _TorusCenter
#include "Gizmo/handle"
