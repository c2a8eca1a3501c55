// Stands before every shader. Binding 0 is View.cs.
layout(std140, binding = 0) uniform View
{
    mat4 worldToView, viewToClip, worldToClip;
    vec4 eye;      // in the world; w is 1 for an orthographic camera
    vec4 size;     // width and height in pixels, near, far
    vec4 writes;   // x: 1 where the buffer holds light, 0 where it holds display values
};
uniform mat4 toWorld;

vec3 toLinear(vec3 display)
{
    vec3 c = max(display, 0.0);
    return mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), greaterThan(c, vec3(0.04045)));
}

vec3 toDisplay(vec3 light)
{
    vec3 c = max(light, 0.0);
    return mix(c * 12.92, 1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, greaterThan(c, vec3(0.0031308)));
}

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec2 uv2;
layout(location = 4) in vec4 color;
#endif

#ifdef FRAGMENT
layout(location = 0) out vec4 pixel;

// A shader ends in one of these two: they write what the present buffer wants.
void emit(vec4 displayColour)
{
    pixel = writes.x > 0.5 ? vec4(toLinear(displayColour.rgb), displayColour.a) : displayColour;
}

void emitLight(vec4 light)
{
    pixel = writes.x > 0.5 ? light : vec4(toDisplay(light.rgb), light.a);
}
#endif
