// The lines that OutlineFind has found. Premultiplied linear colour.
uniform sampler2D _Lines;
uniform float _Pen;   // see light.glsl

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
    // Ink has smooth edges and no specks: a narrow blur, after which the edges are made as sharp as before. Fine lines would be lost.
    vec2 size = vec2(textureSize(_Lines, 0));
    float smoothing = clamp(0.5 * _Pen * size.y - 1, 0, 1), strongest = 1e-4;
    vec4 sum = vec4(0);
    for (int i = 0; i < 9; i++) {
        vec2 place = vec2(i % 3, i / 3) - 1;
        vec4 line = texture(_Lines, uv + 1.3 * smoothing * place / size);
        sum += line * ((2 - abs(place.x)) * (2 - abs(place.y)) / 16);
        strongest = max(strongest, line.a);
    }
    float opacity = mix(sum.a, strongest * clamp(2.2 * sum.a / strongest - 0.5, 0, 1), smoothing);
    return sum * (opacity / max(sum.a, 1e-4)) * Ink;
#endif
}
#endif
