#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Detects outlines from depth. They lie outside the nearer surface and take its colour. RINGS must be defined as the number of search
// rings for wide lines.
#include "Effects/pass"
uniform sampler2D _Characters;   // 1 on characters
uniform vec2 _Widths;            // in pixels; x: environment, y: characters
uniform vec2 _Strengths;
uniform vec3 _EnvironmentTint;
uniform vec3 _CharacterTint;

#ifdef FRAGMENT
// Ignores the virtual ground of a painted sky, which would get an outline at the horizon.
float sceneInverseDepth(ivec2 p) { return inverseDepth(texelFetch(_CameraDepth, p, 0).r); }

void main() {
    // Border pixels reuse the result of inner ones, because a slope cut off by the image border looks like an edge.
    ivec2 last = textureSize(_MainTex, 0) - 1, margin = min(ivec2(max(_Widths.x, _Widths.y) + 3), last / 2);
    ivec2 p = clamp(ivec2(gl_FragCoord.xy), margin, last - margin);
    float q = sceneInverseDepth(p), strength = 0, ridge = 0;
    vec2 toSurface = vec2(0), inward = vec2(0), slopes = vec2(0);
    const vec2 directions[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(0.7071), vec2(0.7071, -0.7071));
    for (int i = 0; i < 2; i++) {
        ivec2 o = ivec2(directions[i]);
        float a = sceneInverseDepth(p + o), b = sceneInverseDepth(p - o), curvature = a + b - 2 * q, e = curvature / max(a, b);
        vec2 toNearer = a > b ? directions[i] : -directions[i];
        if (e > strength) {
            strength = e;
            toSurface = toNearer * 2.5;
        }
        if (-curvature > ridge) {
            ridge = -curvature;
            inward = toNearer * 2;
            slopes = vec2(a - sceneInverseDepth(p + 2 * o), b - sceneInverseDepth(p - 2 * o));
        }
    }
#if RINGS > 0
    float widest = max(_Widths.x, _Widths.y);
    for (int k = 1; k <= RINGS; k++)
        for (int i = 0; i < 4; i++) {
            vec2 far = directions[i] * (widest * k / RINGS);
            ivec2 o = ivec2(round(far));
            // A step between two surfaces is as high from any distance, but a mere bend grows with it, and must not become a wide line.
            float a = sceneInverseDepth(p + o), b = sceneInverseDepth(p - o), e = (a + b - 2 * q) / max(a, b) / length(far);
            vec2 toNearer = (a > b ? far : -far) + (a > b ? directions[i] : -directions[i]) * 1.5;
#ifdef UNEQUAL
            float side = texelFetch(_Characters, p + ivec2(round(toNearer)), 0).r;
            e *= sat(mix(_Widths.x, _Widths.y, side) - widest * k / RINGS + 1);
#endif
            if (e > strength) {
                strength = e;
                toSurface = toNearer;
            }
        }
#endif
    strength = sat((strength - 0.006) / 0.012);
    ridge /= q;
    // A surface's edge pixels are antialiased with the background and would show as a pale seam, so the line covers them too.
    float rim = sat((ridge - 0.02) / 0.03), pixel = 2 * _HalfExtent.y / float(textureSize(_CameraDepth, 0).y);
    if (strength < 0.6 * rim) {
        strength = 0.6 * rim;
        toSurface = inward;
    }
    // An edge between two faces divides its ridge among the pixels on either side, by its distance from them. Judging the angle between the
    // faces keeps the line whole, and the pixel's share makes it smooth. At a step, the surfaces on both sides are level.
    slopes /= q * pixel;
    ridge /= pixel;
    vec2 lengths = 1 + slopes * slopes;
    float bend = slopes.x + slopes.y, cosine = (1 - slopes.x * slopes.y) * inversesqrt(lengths.x * lengths.y);
    float crease = bend > 0.7 * ridge ? sat((0.7 - cosine) / 0.3) * ridge / max(bend, 1e-6) : sat((ridge - 1.3) / 0.5);
    crease *= rim < 0.5 ? 1 - texelFetch(_Characters, p, 0).r : 0;
    if (strength < crease) {
        strength = crease;
        toSurface = vec2(0);
    }

    ivec2 from = p + ivec2(round(toSurface));
    float character = texelFetch(_Characters, from, 0).r;
    vec4 surface = texelFetch(_MainTex, from, 0);
    strength *= min(1, mix(_Widths.x, _Widths.y, character)) * mix(_Strengths.x, _Strengths.y, character);
    vec3 tint = mix(_EnvironmentTint, _CharacterTint, character);
    result = vec4(min(surface.rgb / max(surface.a, 1e-3), 1) * tint * strength, strength);
}
#endif
