// The depth and the marks of the scene, from which outlines are found. Their places are those of samples, not of pixels.
#include "Effects/pass"
uniform sampler2D _Marks;   // r: see DrawItem.Thing; gba: see markOf in light.glsl

const int TileSize = 8;

#ifdef FRAGMENT
#if SAMPLES > 1
// Each of the four samples lies in another quarter of the pixel, so they are read as a picture of twice the resolution.
const int Across = 2;
uniform sampler2DMS _DepthSamples;
uniform sampler2DMS _MarkSamples;
uniform int _FirstRow;      // of the picture that has samples
vec4 read(sampler2DMS samples, ivec2 p) { return texelFetch(samples, (p >> 1) - ivec2(0, _FirstRow), (p.x & 1) + 2 * (p.y & 1)); }
#define DEPTHS _DepthSamples
#define MARKS _MarkSamples
#else
const int Across = 1;
vec4 read(sampler2D picture, ivec2 p) { return texelFetch(picture, p, 0); }
#define DEPTHS _CameraDepth
#define MARKS _Marks
#endif

// Ignores the virtual ground of a painted sky, which would get an outline at the horizon.
float sceneInverseDepth(ivec2 p) { return inverseDepth(read(DEPTHS, p).r); }

vec4 markAt(ivec2 p) { return read(MARKS, p); }
#endif
