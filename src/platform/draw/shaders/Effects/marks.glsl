// The depth and the marks of the scene, from which outlines are found. With several samples in a pixel, those of one of them.
#include "Effects/pass"
uniform sampler2D _Marks;   // r: see DrawItem.Thing; gba: see markOf in light.glsl

const int TileSize = 8;

#ifdef FRAGMENT
#if SAMPLES > 1
uniform sampler2DMS _DepthSamples;
uniform sampler2DMS _MarkSamples;
uniform int _FirstRow;      // of the picture that has samples
#define DEPTHS _DepthSamples
#define MARKS _MarkSamples
#else
const int _FirstRow = 0;
#define DEPTHS _CameraDepth
#define MARKS _Marks
#endif

int sampleIndex = 0;

// Ignores the virtual ground of a painted sky, which would get an outline at the horizon.
float sceneInverseDepth(ivec2 p) { return inverseDepth(texelFetch(DEPTHS, p - ivec2(0, _FirstRow), sampleIndex).r); }

vec4 markAt(ivec2 p) { return texelFetch(MARKS, p - ivec2(0, _FirstRow), sampleIndex); }
#endif
