// Prepended to every shader. Vectors are multiplied on the right: matrix * vector.

layout(std140, binding = 0) uniform CameraUniforms {
    mat4 _View;
    mat4 _Projection;
    mat4 _ViewProjection;
    vec4 _EyePosition;   // w: 1 when orthographic
    vec4 _EyeForward;
    vec4 _Size;          // pixels: width, height, 1 / width, 1 / height
    vec4 _Range;         // near, far, 1 when orthographic; a blit keeps the camera's values
};

uniform mat4 _Object;                             // object to world
uniform mat3 _Normals;                            // object to world for normals; the result is not normalized
uniform int _Layer;
uniform float _Thing;                             // see DrawItem.Thing
uniform vec4 _MainTransform = vec4(1, 1, 0, 0);   // tiling and offset of the main texture

#ifdef DIRECT
#define DRAFT
#endif

#ifdef DRAFT
// Square roots and divisions cost a software renderer a fraction of pow. Both approximations are within an 8-bit step.
vec3 toLinear(vec3 c) {
    c = max(c, 0);
    return c * (0.094829 + 0.695048 * c + sqrt(c) * (0.454589 * c - 0.24628));
}

vec3 toDisplay(vec3 c) {
    c = max(c, 0);
    vec3 root = sqrt(c);
    return root * (20.4122 * root + 74.8438 * c - 0.0505) / (1 + 9.7092 * root + 84.2483 * c);
}
#else
vec3 toLinear(vec3 c) {
    return mix(c / 12.92, pow(max((c + 0.055) / 1.055, vec3(0)), vec3(2.4)), step(0.04045, c));
}

vec3 toDisplay(vec3 c) {
    return mix(c * 12.92, 1.055 * pow(max(c, vec3(0)), vec3(1 / 2.4)) - 0.055, step(0.0031308, c));
}
#endif

// Fades values above 1 toward white. Clipping each channel would turn sunsets yellow, and a curve that starts below 1 would turn white
// paper grey.
vec3 compressHighlights(vec3 c) {
    float peak = max(max(c.r, max(c.g, c.b)), 1);
    float scale = 1 / (peak * (0.15 * peak + 0.85));
    return c * scale + (1 - peak * scale);
}

vec2 mainUv(vec2 uv) { return uv * _MainTransform.xy + _MainTransform.zw; }

// The unit vector from the camera to a world position.
vec3 viewDirection(vec3 world) { return _EyePosition.w > 0.5 ? _EyeForward.xyz : normalize(world - _EyePosition.xyz); }

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec2 uv2;
layout(location = 4) in vec4 color;
layout(location = 5) in float occlusion;
layout(location = 6) in vec3 vertexMark;     // see Mesh.Marks
layout(location = 7) in vec2 vertexFoldLine;   // see Mesh.FoldLines

vec3 worldPosition() { return (_Object * vec4(position, 1)).xyz; }
vec3 worldNormal() { return normalize(_Normals * normal); }
vec4 clipPosition() { return _ViewProjection * (_Object * vec4(position, 1)); }
#endif

#ifdef FRAGMENT
layout(location = 0) out vec4 result;
#ifdef OPAQUE
layout(location = 1) out vec4 secondResult;   // the marks of a surface, see marks.glsl; ignored if the target has only one texture
#endif

void write(vec3 rgb, float alpha) {
#ifdef OPAQUE
    result = vec4(rgb, 1);
    secondResult = vec4(_Thing, vec3(0.5));
#else
    if (alpha <= 0.01) discard;
    result = vec4(rgb, alpha);
#endif
}

// Every shader writes its result with emit (sRGB) or emitLight (linear), which convert to the target's colour space.
#ifdef DIRECT
void emit(vec4 display) { write(display.rgb, display.a); }
void emitLight(vec4 light) { write(toDisplay(compressHighlights(light.rgb)), light.a); }
#elif defined DISPLAY
void emit(vec4 display) { write(display.rgb, display.a); }
void emitLight(vec4 light) { write(toDisplay(light.rgb), light.a); }
#else
void emit(vec4 display) { write(toLinear(display.rgb), display.a); }
void emitLight(vec4 light) { write(light.rgb, light.a); }
#endif
#endif

const float GroundLight = 0.4;   // the typical brightness of the ground of a sky

// The opacity with which to draw one thing over another, so that it looks like `alpha` does in linear light. Both are given by their linear
// brightness.
float opacityOver(float behind, float front, float alpha) {
#ifdef DIRECT
    vec3 displayed = toDisplay(vec3(behind, front, mix(behind, front, alpha)));
    float contrast = displayed.y - displayed.x;
    return abs(contrast) < 0.02 ? alpha : (displayed.z - displayed.x) / contrast;
#else
    return alpha;
#endif
}
