#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
#define STRETCH
#include "Tovix/Encode/Encode"
