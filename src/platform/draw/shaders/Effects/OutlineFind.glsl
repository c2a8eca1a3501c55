#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Lines lie outside the nearer surface and take its colour. Defined before: RINGS, how often to look further out.
#include "Effects/pass"
uniform sampler2D _Characters;    // 1 where one stands
uniform vec2 _Widths;             // of the environment and of characters, pixels
uniform vec2 _Strengths;
uniform vec3 _EnvironmentTint;
uniform vec3 _CharacterTint;

#ifdef FRAGMENT
// Without the ground of a painted sky, which would have a line at its horizon.
float solid(ivec2 p) { return perMetre(texelFetch(_CameraDepth, p, 0).r); }

void main() {
    // The outermost pixels take what their neighbours find: a slope that ends with the picture looks like an edge.
    ivec2 last = textureSize(_MainTex, 0) - 1, reach = min(ivec2(max(_Widths.x, _Widths.y) + 3), last / 2);
    ivec2 p = clamp(ivec2(gl_FragCoord.xy), reach, last - reach);
    float q = solid(p), strength = 0, ridge = 0;
    vec2 toSurface = vec2(0), inward = vec2(0);
    const vec2 ways[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(0.7071), vec2(0.7071, -0.7071));
    for (int i = 0; i < 2; i++) {
        ivec2 o = ivec2(ways[i]);
        float a = solid(p + o), b = solid(p - o), bend = a + b - 2 * q, e = bend / max(a, b);
        vec2 toNearer = a > b ? ways[i] : -ways[i];
        if (e > strength) { strength = e; toSurface = toNearer * 2.5; }
        if (-bend > ridge) { ridge = -bend; inward = toNearer * 2; }
    }
#if RINGS > 0
    float widest = max(_Widths.x, _Widths.y);
    for (int k = 1; k <= RINGS; k++)
        for (int i = 0; i < 4; i++) {
            vec2 far = ways[i] * (widest * k / RINGS);
            ivec2 o = ivec2(round(far));
            float a = solid(p + o), b = solid(p - o), e = (a + b - 2 * q) / max(a, b);
            vec2 toNearer = (a > b ? far : -far) + (a > b ? ways[i] : -ways[i]) * 1.5;
#ifdef UNEQUAL
            float side = texelFetch(_Characters, p + ivec2(round(toNearer)), 0).r;
            e *= sat(mix(_Widths.x, _Widths.y, side) - widest * k / RINGS + 1);
#endif
            if (e > strength) { strength = e; toSurface = toNearer; }
        }
#endif
    strength = sat((strength - 0.006) / 0.012);
    ridge /= q;
    // The last pixels of a surface are mixed with what lies behind: a pale seam unless the line covers them too.
    float rim = sat((ridge - 0.02) / 0.03), pixel = 2 * _Lens.y / float(textureSize(_CameraDepth, 0).y);
    if (strength < 0.6 * rim) { strength = 0.6 * rim; toSurface = inward; }
    float crease = rim < 0.5 ? sat((ridge / pixel - 0.2) / 0.5) * (1 - texelFetch(_Characters, p, 0).r) : 0;
    if (strength < crease) { strength = crease; toSurface = vec2(0); }

    ivec2 from = p + ivec2(round(toSurface));
    float character = texelFetch(_Characters, from, 0).r;
    vec4 surface = texelFetch(_MainTex, from, 0);
    strength *= min(1, mix(_Widths.x, _Widths.y, character)) * mix(_Strengths.x, _Strengths.y, character);
    vec3 tint = mix(_EnvironmentTint, _CharacterTint, character);
    result = vec4(min(surface.rgb / max(surface.a, 1e-3), 1) * tint * strength, strength);
}
#endif
