#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Lines lie outside the nearer surface and take its colour. Defined before: RINGS, how often to look further out.
#include "Effects/pass"
uniform sampler2D _Characters;    // 1 where one stands
uniform vec2 _Widths;             // of the environment and of characters, pixels
uniform vec2 _Strengths;
uniform vec3 _EnvironmentTint;
uniform vec3 _CharacterTint;

#ifdef FRAGMENT
void main() {
    ivec2 p = ivec2(gl_FragCoord.xy), from = p, inner = p;
    float q = nearness(p), strength = 0, ridge = 0;
    const vec2 ways[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(0.7071), vec2(0.7071, -0.7071));
    for (int i = 0; i < 2; i++) {
        ivec2 o = ivec2(ways[i]);
        float a = nearness(p + o), b = nearness(p - o), bend = a + b - 2 * q;
        float e = sat((bend / max(a, b) - 0.006) / 0.012);
        ivec2 toNearer = a > b ? o : -o;
        if (e > strength) { strength = e; from = p + toNearer * 3; }
        if (-bend / q > ridge) { ridge = -bend / q; inner = p + toNearer * 2; }
    }
#if RINGS > 0
    float widest = max(_Widths.x, _Widths.y);
    ivec2 last = textureSize(_Characters, 0) - 1;
    for (int k = 1; k <= RINGS; k++)
        for (int i = 0; i < 4; i++) {
            float r = widest * k / RINGS;
            ivec2 o = ivec2(round(ways[i] * r)), further = ivec2(round(ways[i] * (r + 1.5)));
            float a = nearness(p + o), b = nearness(p - o);
            ivec2 side = clamp(p + (a > b ? further : -further), ivec2(0), last);
            float e = sat(((a + b - 2 * q) / max(a, b) - 0.006) / 0.012);
            e *= sat(mix(_Widths.x, _Widths.y, texelFetch(_Characters, side, 0).r) - r + 1);
            if (e > strength) { strength = e; from = side; }
        }
#endif
    // The last pixels of a surface are mixed with what lies behind: a pale seam unless the line covers them too.
    float rim = sat((ridge - 0.02) / 0.03), pixel = 2 * _Lens.y / float(textureSize(_CameraDepth, 0).y);
    if (strength < 0.6 * rim) { strength = 0.6 * rim; from = inner; }
    float own = texelFetch(_Characters, p, 0).r;
    float crease = rim < 0.5 ? sat((ridge / pixel - 0.2) / 0.5) * (1 - own) : 0;
    if (strength < crease) { strength = crease; from = p; }

    from = clamp(from, ivec2(0), textureSize(_MainTex, 0) - 1);
    float character = texelFetch(_Characters, from, 0).r;
    vec4 surface = texelFetch(_MainTex, from, 0);
    strength *= min(1, mix(_Widths.x, _Widths.y, character)) * mix(_Strengths.x, _Strengths.y, character);
    vec3 tint = mix(_EnvironmentTint, _CharacterTint, character);
    result = vec4(min(surface.rgb / max(surface.a, 1e-3), 1) * tint * strength, strength);
}
#endif
