// The lines that OutlineFind has found. Premultiplied linear colour.
uniform sampler2D _Lines;

#ifdef FRAGMENT
const vec4 Ink = vec4(0.12, 0.12, 0.12, 1);   // the colour of a line, as a part of the surface's

vec4 lineAt(vec2 uv) {
#ifdef DRAFT
    // Smoothed over a pixel.
    vec2 o = 0.25 / vec2(textureSize(_Lines, 0));
    vec4 sum = texture(_Lines, uv + o) + texture(_Lines, uv - o)
        + texture(_Lines, uv + vec2(o.x, -o.y)) + texture(_Lines, uv + vec2(-o.x, o.y));
    return sum / 4 * Ink;
#else
    return texture(_Lines, uv) * Ink;
#endif
}
#endif
