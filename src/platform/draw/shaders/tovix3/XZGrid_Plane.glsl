#pragma draw transparent _ZWrite=0 _CullMode=0
// Grid lines at every cell, with a stronger line at every tenth. The fine lines fade out where cells become too small on screen, and all
// lines fade toward the border of the plane.
uniform mat4 _TransformMatrix;
uniform float _CellSizeX = 1;
uniform float _CellSizeZ = 1;
uniform vec4 _GridOrigin;
uniform vec4 _GridRight = vec4(1, 0, 0, 0);
uniform vec4 _GridLook = vec4(0, 0, 1, 0);
uniform vec4 _LineColor = vec4(1);
uniform vec4 _FloorColor;   // background colour behind the grid; alpha 0 uses the sky instead
uniform float _Sink;        // metres; the depth test treats the grid as lying this far behind its plane
#include "light"

#ifdef VERTEX
out vec2 cell, onPlane;
flat out vec4 lineColor;
flat out vec2 opacity;   // over the floor, divided by the alpha of a line: at an alpha of 0, and how it grows

// Line brightness that is visible on any floor without glare: dimmed on a dark floor, and dark on a nearly white one.
float lineBrightness(float floorLuminance) {
    float luminance = toDisplay(vec3(floorLuminance)).x;
    return mix(min(1, luminance + 0.35), 0.35, smoothstep(0.7, 0.74, luminance));
}

// Moves a point along its view ray, which changes only its depth.
vec3 sunk(vec3 world) {
    vec3 ray = _EyePosition.w > 0.5 ? _EyeForward.xyz : world - _EyePosition.xyz;
    return world + ray * _Sink / max(abs(dot(ray, cross(_GridRight.xyz, _GridLook.xyz))), 0.05);
}

void main() {
    vec3 world = (_TransformMatrix * vec4(position, 1)).xyz, offset = world - _GridOrigin.xyz;
    cell = vec2(dot(offset, _GridRight.xyz) / _CellSizeX, dot(offset, _GridLook.xyz) / _CellSizeZ);
    onPlane = uv * 2 - 1;
    const vec3 weights = vec3(0.2126, 0.7152, 0.0722);
    float floorLuminance = dot(mix(skyLight(vec3(0, -1, 0)), toLinear(_FloorColor.rgb), _FloorColor.a), weights);
    lineColor = vec4(_LineColor.rgb * lineBrightness(floorLuminance), _LineColor.a);
    // Exact for a whole line and for one with half its alpha.
    float lineLuminance = dot(toLinear(lineColor.rgb), weights), whole = max(lineColor.a, 0.01), part = whole / 2;
    float atWhole = opacityOver(floorLuminance, lineLuminance, whole) / whole;
    float atPart = opacityOver(floorLuminance, lineLuminance, part) / part;
    opacity = vec2(2 * atPart - atWhole, (atWhole - atPart) / part);
    gl_Position = _ViewProjection * vec4(sunk(world), 1);
    // A small depth bias prevents z-fighting with a floor at the same height.
    if (_Sink == 0) gl_Position.z += _EyePosition.w > 0.5 ? -0.002 * _Projection[2][2] : 0.0005 * _Projection[3][2];
}
#endif

#ifdef FRAGMENT
in vec2 cell, onPlane;
flat in vec4 lineColor;
flat in vec2 opacity;

// smoothstep would divide by a constant, which a software renderer does not turn into a product.
vec4 fade(vec4 x, float start, float end) {
    vec4 t = clamp((x - start) * (1 / (end - start)), 0, 1);
    return t * t * (3 - 2 * t);
}

void main() {
    vec2 dx = dFdx(cell), dy = dFdy(cell), pixel = sqrt(dx * dx + dy * dy), perCell = 1 / pixel;
    // The lines at every cell, and at every tenth. They fade out before aliasing sets in.
    vec4 distancePx = abs(fract(vec4(cell, 0.1 * cell) + 0.5) - 0.5) * vec4(perCell, 10 * perCell);
    vec4 coverage = clamp(vec4(1, 1, 1.2, 1.2) - distancePx, 0, 1) * fade(vec4(pixel, 0.1 * pixel), 0.25, 0.08);
    float line = max(0.5 * max(coverage.x, coverage.y), max(coverage.z, coverage.w));
    float alpha = lineColor.a * line * fade(vec4(length(onPlane)), 1, 0.25).x;
    emit(vec4(lineColor.rgb, alpha * (opacity.x + opacity.y * alpha)));
}
#endif
