// Shared by all post-processing passes. Depth is never filtered, because interpolated depths lie between surfaces.
uniform sampler2D _MainTex;   // linear, premultiplied
uniform sampler2D _CameraDepth;
uniform vec3 _Floor;          // the virtual ground of a painted sky, as coefficients of u, v and 1; zero if there is none
uniform vec2 _HalfExtent;     // half the view's size in metres, at a distance of one metre unless orthographic

#if defined VERTEX && !defined TILES
out vec2 texCoord;
void main() {
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;

float sat(float x) { return clamp(x, 0, 1); }
#ifdef ORTHOGRAPHIC
const bool isOrthographic = true;
float inverseDepth(float d) { return 1 / (_Range.x + d * (_Range.y - _Range.x)); }
#else
const bool isOrthographic = false;
float inverseDepth(float d) { return 1 / _Range.x - d * (1 / _Range.x - 1 / _Range.y); }
#endif
vec2 uvOf(ivec2 p) { return (vec2(p) + 0.5) / vec2(textureSize(_CameraDepth, 0)); }

// The reciprocal of the view depth, which is linear in screen space on planar surfaces. Clamps p to the image.
float inverseDepthAt(ivec2 p) {
    p = clamp(p, ivec2(0), textureSize(_CameraDepth, 0) - 1);
    float d = texelFetch(_CameraDepth, p, 0).r, ground = dot(_Floor, vec3(uvOf(p), 1));
    if (isOrthographic) ground = 1 / (ground > 0 ? ground : _Range.y);
    return d < 1 ? inverseDepth(d) : max(ground, 1 / _Range.y);
}

// Weights a sample by its inverse brightness, so that a single highlight does not dominate an average.
vec4 weighted(vec4 light) { return vec4(light.rgb, 1) / (1 + max(light.r, max(light.g, light.b))); }

// An 8x8 ordered dither pattern from -0.5 to 0.5.
float pattern(ivec2 p) {
    int a = p.x ^ p.y, b = p.y;
    int order = (a & 1) << 5 | (b & 1) << 4 | (a & 2) << 2 | (b & 2) << 1 | (a & 4) >> 1 | (b & 4) >> 2;
    return (float(order) + 0.5) / 64 - 0.5;
}
#endif
