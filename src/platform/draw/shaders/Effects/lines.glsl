// The lines that OutlineFind has found, smoothed over a pixel. Premultiplied linear colour.
uniform sampler2D _Lines;

#ifdef FRAGMENT
vec4 lineAt(vec2 uv) {
    vec2 o = 0.25 / vec2(textureSize(_Lines, 0));
    vec4 sum = texture(_Lines, uv + o) + texture(_Lines, uv - o)
        + texture(_Lines, uv + vec2(o.x, -o.y)) + texture(_Lines, uv + vec2(-o.x, o.y));
    return sum / 4 * vec4(0.12, 0.12, 0.12, 1);
}
#endif
