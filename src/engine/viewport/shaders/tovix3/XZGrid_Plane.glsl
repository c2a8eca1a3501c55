#pragma draw transparent _ZWrite=0 _CullMode=0
// Lines every cell, every tenth a little stronger. Where cells get too small for the screen the fine lines go and the
// tenth ones stay; all fade toward the border of the plane.
uniform mat4 _TransformMatrix;
uniform float _CellSizeX = 1;
uniform float _CellSizeZ = 1;
uniform vec4 _GridOrigin;
uniform vec4 _GridRight = vec4(1, 0, 0, 0);
uniform vec4 _GridLook = vec4(0, 0, 1, 0);
uniform vec4 _LineColor = vec4(1);
uniform vec4 _FloorColor;   // of what lies behind the lines when that is not the sky
#include "light"

#ifdef VERTEX
out vec2 cell, onPlane;
flat out float tone;

// So that the same lines are seen on any floor and glare on none: dimmer on a dark one, dark on one that is nearly white.
float toneFor(vec3 floorLight) {
    float bright = toDisplay(vec3(dot(floorLight, vec3(0.2126, 0.7152, 0.0722)))).x;
    return mix(min(1, bright + 0.35), 0.35, smoothstep(0.7, 0.74, bright));
}

void main() {
    vec3 world = (_TransformMatrix * vec4(position, 1)).xyz, from = world - _GridOrigin.xyz;
    cell = vec2(dot(from, _GridRight.xyz) / _CellSizeX, dot(from, _GridLook.xyz) / _CellSizeZ);
    onPlane = uv * 2 - 1;
    tone = toneFor(mix(skyLight(vec3(0, -1, 0)), toLinear(_FloorColor.rgb), _FloorColor.a));
    gl_Position = _ViewProjection * vec4(world, 1);
    // A hair nearer to the eye, or it would flicker on a floor at the same height.
    gl_Position.z += _EyePosition.w > 0.5 ? -0.002 * _Projection[2][2] : 0.0005 * _Projection[3][2];
}
#endif

#ifdef FRAGMENT
in vec2 cell, onPlane;
flat in float tone;

// How much of the pixel lines cover that stand at whole numbers; pixel: its size in the same unit.
float lines(vec2 at, vec2 pixel, float widthPx) {
    vec2 away = abs(fract(at + 0.5) - 0.5) / pixel;
    vec2 cover = clamp(0.5 + widthPx / 2 - away, 0, 1) * smoothstep(0.25, 0.08, pixel);   // gone before they could flicker
    return max(cover.x, cover.y);
}

void main() {
    vec2 dx = dFdx(cell), dy = dFdy(cell), pixel = sqrt(dx * dx + dy * dy);
    float line = max(lines(cell, pixel, 1) * 0.5, lines(cell / 10, pixel / 10, 1.4));
    emit(vec4(_LineColor.rgb * tone, _LineColor.a * line * smoothstep(1, 0.25, length(onPlane))));
}
#endif
