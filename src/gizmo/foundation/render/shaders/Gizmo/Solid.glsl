#pragma draw overlay _CullMode=2
#include "Gizmo/handle"
