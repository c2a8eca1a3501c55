#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Detects outlines from depth, and where one part of a body passes before another. They lie outside the nearer surface and take its colour.
// RINGS must be defined as the number of search rings for wide lines.
#include "Effects/pass"
uniform sampler2D _Characters;   // r: 1 on characters; gba: the place on the resting body, in units of 2 m
uniform vec2 _Widths;            // in pixels; x: environment, y: characters
uniform vec2 _Strengths;
uniform vec3 _EnvironmentTint;
uniform vec3 _CharacterTint;

#ifdef FRAGMENT
#if SAMPLES > 1
uniform sampler2DMS _DepthSamples;
uniform int _FirstRow;           // of the picture in _DepthSamples
int depthSample;
#endif

// Ignores the virtual ground of a painted sky, which would get an outline at the horizon.
float sceneInverseDepth(ivec2 p) {
#if SAMPLES > 1
    return inverseDepth(texelFetch(_DepthSamples, p - ivec2(0, _FirstRow), depthSample).r);
#else
    return inverseDepth(texelFetch(_CameraDepth, p, 0).r);
#endif
}

const float FullEdge = 0.018;   // the depth of a step that gets a whole line, relative to its distance

ivec2 p;
float q, pixel;                 // the inverse depth at p; the size of a pixel at a distance of 1 m
vec4 here;                      // from _Characters
float strength;
vec2 toSurface;

// Limbs that touch have no step between them, but lie far apart on the resting body. So do the ends of a long way over one surface.
float otherPart(ivec2 at, float metres) {
    vec4 there = texelFetch(_Characters, at, 0);
    vec3 apart = 2 * (there.gba * here.r - here.gba * there.r);
    float least = 0.05 + 2 * metres;
    return sat((dot(apart, apart) - least * least) * 250);
}

// Looks for a nearer surface on both sides of p, and returns the inverse depths there.
vec2 search(vec2 direction, float distancePx, bool findParts) {
    vec2 far = direction * distancePx;
    ivec2 o = ivec2(round(far));
    far += direction * 1.5;
    float a = sceneInverseDepth(p + o), b = sceneInverseDepth(p - o);
    // A step between two surfaces is as high from any distance, but a mere bend grows with it, and must not become a wide line.
    float e = (a + b - 2 * q) / (max(a, b) * max(distancePx, 1));
    bool isA = a > b;
    if (findParts) {
        float metres = distancePx * pixel / q, partA = otherPart(p + o, metres), partB = otherPart(p - o, metres);
        float part = max(partA, partB) * sat(1000 * e) * FullEdge;
        if (part > e) {
            e = part;
            isA = partA > partB;
        }
    }
    vec2 toNearer = isA ? far : -far;
#ifdef UNEQUAL
    float side = texelFetch(_Characters, p + ivec2(round(toNearer)), 0).r;
    if (distancePx > 1) e *= sat(mix(_Widths.x, _Widths.y, side) - distancePx + 1);
#endif
    if (e > strength) {
        strength = e;
        toSurface = toNearer;
    }
    return vec2(a, b);
}

vec4 line() {
    const vec2 directions[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(0.7071), vec2(0.7071, -0.7071));
    strength = 0;
    toSurface = vec2(0);
    q = sceneInverseDepth(p);
    // A surface that is cut off by the border of the image would look like an edge, so nothing is compared with what lies outside.
    ivec2 last = textureSize(_MainTex, 0) - 1, room = min(p, last - p);
    float ridge = 0;
    vec2 inward = vec2(0), slopes = vec2(0);
    for (int i = 0; i < 2; i++) {
        float near = float(room[i] > 1);
        vec2 sides = search(directions[i], near, RINGS == 0);
        float curvature = sides.x + sides.y - 2 * q;
        if (-curvature > ridge) {
            ridge = -curvature;
            inward = sides.x > sides.y ? directions[i] * 2 : -directions[i] * 2;
            ivec2 o = 2 * ivec2(directions[i]);
            slopes = sides - vec2(sceneInverseDepth(p + o), sceneInverseDepth(p - o));
        }
    }
#if RINGS > 0
    float widest = max(_Widths.x, _Widths.y);
    vec4 reach = vec4(room, 1.4142 * vec2(min(room.x, room.y)));
    for (int k = 1; k <= RINGS; k++)
        for (int i = 0; i < 4; i++) search(directions[i], min(widest * k / RINGS, reach[i]), true);
#endif
    strength = sat((strength - FullEdge / 3) / (FullEdge * 2 / 3));
    ridge /= q;
    // A surface's edge pixels are antialiased with the background and would show as a pale seam, so the line covers them too.
    float rim = sat((ridge - 0.02) / 0.03);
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
    crease *= rim < 0.5 ? 1 - here.r : 0;
    if (strength < crease) {
        strength = crease;
        toSurface = vec2(0);
    }

    ivec2 from = clamp(p + ivec2(round(toSurface)), ivec2(0), last);
    float character = texelFetch(_Characters, from, 0).r;
    vec4 surface = texelFetch(_MainTex, from, 0);
    strength *= min(1, mix(_Widths.x, _Widths.y, character)) * mix(_Strengths.x, _Strengths.y, character);
    vec3 tint = mix(_EnvironmentTint, _CharacterTint, character);
    return vec4(min(surface.rgb / max(surface.a, 1e-3), 1) * tint * strength, strength);
}

void main() {
    p = ivec2(gl_FragCoord.xy);
    pixel = 2 * _HalfExtent.y / float(textureSize(_CameraDepth, 0).y);
    here = texelFetch(_Characters, p, 0);
    result = vec4(0);
#if SAMPLES > 1
    // A detail narrower than a pixel lies on the centres of some pixels only. A nearly upright or level line along it would be dashed.
    for (depthSample = 0; depthSample < SAMPLES; depthSample++) result += line() / SAMPLES;
#else
    result = line();
#endif
}
#endif
