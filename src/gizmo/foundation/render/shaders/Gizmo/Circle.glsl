#pragma draw overlay
uniform vec4 _CircleCenter;

#define RING_CENTER _CircleCenter
#include "Gizmo/handle"
