// What all passes over a camera's picture share. Light and depth are fetched whole: mixed depths lie where nothing stands.
uniform sampler2D _MainTex;       // light times alpha
uniform sampler2D _CameraDepth;
uniform vec3 _Floor;              // where the ground of a painted sky lies: factors of u, v and 1; all 0 for none
uniform vec2 _Lens;               // half the picture's width and height, one metre away; orthographic: in metres

#ifdef VERTEX
out vec2 at;
void main() { at = uv; gl_Position = clipPosition(); }
#endif

#ifdef FRAGMENT
in vec2 at;

float sat(float x) { return clamp(x, 0, 1); }
#ifdef FLAT   // orthographic
const bool isFlat = true;
float perMetre(float d) { return 1 / (_Range.x + d * (_Range.y - _Range.x)); }
#else
const bool isFlat = false;
float perMetre(float d) { return 1 / _Range.x - d * (1 / _Range.x - 1 / _Range.y); }
#endif
vec2 uvOf(ivec2 p) { return (vec2(p) + 0.5) / vec2(textureSize(_CameraDepth, 0)); }

// 1 / metres: even over flat surfaces at any slope. Clamped to the picture.
float nearness(ivec2 p) {
    p = clamp(p, ivec2(0), textureSize(_CameraDepth, 0) - 1);
    float d = texelFetch(_CameraDepth, p, 0).r, ground = dot(_Floor, vec3(uvOf(p), 1));
    if (isFlat) ground = 1 / (ground > 0 ? ground : _Range.y);
    return d < 1 ? perMetre(d) : max(ground, 1 / _Range.y);
}

// For means: a single glint in an eye must not become a sun.
vec4 calm(vec4 light) { return vec4(light.rgb, 1) / (1 + max(light.r, max(light.g, light.b))); }

// Eight by eight, evenly spread from -0.5 to 0.5.
float pattern(ivec2 p) {
    int a = p.x ^ p.y, b = p.y;
    int order = (a & 1) << 5 | (b & 1) << 4 | (a & 2) << 2 | (b & 2) << 1 | (a & 4) >> 1 | (b & 4) >> 2;
    return (float(order) + 0.5) / 64 - 0.5;
}
#endif
