// What all lit shaders share: the way from the mesh to a Surface, and its light into the buffer.
#include "light"

#ifdef VERTEX
out vec3 place;
out vec3 facing;
out vec2 picture;
out vec4 tint;

void main() {
    place = worldPosition();
    facing = worldNormal();
    picture = mainUv(uv);
    tint = color;
    gl_Position = _ViewProjection * vec4(place, 1);
}
#endif

#ifdef FRAGMENT
in vec3 place;
in vec3 facing;
in vec2 picture;
in vec4 tint;

void emitSurface(vec4 display, float smoothness, float metallic, int style) {
    Surface s;
    s.color = toLinear(display.rgb);
    s.position = place;
    s.normal = normalize(gl_FrontFacing ? facing : -facing);
    s.smoothness = clamp(smoothness, 0, 1);
    s.metallic = clamp(metallic, 0, 1);
    s.style = style;
    emitLight(vec4(lightSurface(s), display.a));
#ifdef OPAQUE
    mark = vec4(isCharacter());
#endif
}
#endif
