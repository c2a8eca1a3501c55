#pragma draw overlay _CullMode=2
// Gives the unit torus its radii, which no matrix can do. The wire form is made of circles and needs Gizmo/Circle instead.
uniform vec4 _TorusCenter;
uniform float _TorusCoreRadius = 1;
uniform float _TorusTubeRadius = 1;

void resize(inout vec3 point, inout vec3 outward) {
    vec3 ring = normalize(vec3(point.x, 0, point.z));
    outward = point - ring;
    point = ring * _TorusCoreRadius + outward * _TorusTubeRadius;
}

#define RESHAPE resize
#define RING_CENTER _TorusCenter
#include "Gizmo/handle"
