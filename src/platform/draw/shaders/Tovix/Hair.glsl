#pragma draw opaque _CullMode=0
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.4;
uniform float _Metallic = 0;
#define STRANDS
#include "surface"

#ifdef FRAGMENT
// Locks fray at their ends. Where the vertex alpha is below 1, only some strands go on, and each ends in a point of its own. In drawings,
// the lock does, and so does the skin between the roots at a hairline.
const float Solid = 0.35;
float strandsPerRepeat = 100;
const float TuftsPerRepeat = 14;   // in which strands end together
const float PointLength = 0.24;   // of drawn locks, in repeats of the texture

// The number of the strand and the distance from its root, in repeats of the texture.
vec2 placeOnStrand(vec2 mapped, float spread) { return vec2(mapped.x / spread, mapped.y); }
vec2 strandPlace = placeOnStrand(texCoord, spread);

float random(float number) { return fract(43.7 * fract(0.1031 * number) * (number + 7.3)); }

// The points along an edge that ends at the tips of strands: 0 between two of them, and up to 1 in the middle of one.
float pointAt(float place) {
    float uneven = place + 0.15 * sin(2.4 * place), number = floor(uneven);
    return (0.4 + 0.6 * random(number)) * (1 - abs(2 * (uneven - number) - 1));
}

// Where the hair turns away, lines and shadows would meet.
float facesViewer() { return smoothstep(0.5, 0.75, abs(dot(normalize(surfaceNormal), viewDirection(worldPos)))); }

#ifdef LOOKS
// Points that are hardly wider than a pixel would be specks, so their edge is straight.
float drawnPointAt(float place) { return mix(pointAt(place), 0.35, smoothstep(0.1, 0.3, fwidth(place))); }

// The light lies around the head like a band, broken into pieces that follow the strands and end in points. Its plane leans away from the
// viewer, so that it runs along the outline of the head, and around the crown where that is seen from above.
float band() {
    const float Middle = 0.38;   // the cosine of its distance from the axis
    vec3 up = normalize(_Skull[1] + 1e-9), outward = normalize(worldPos - _Skull[0]), away = viewDirection(worldPos);
    away -= dot(away, up) * up;
    float below = Middle - dot(outward, normalize(up + 0.45 * away));
    float end = smoothstep(0.1, 0.9, dot(outward, normalize(0.7 * _LightDirection[0].xyz - away)));
    float place = strandPlace.x + 0.2 * sin(1.7 * strandPlace.x), piece = 1.2 * place, point = drawnPointAt(3.1 * place);
    float width = end * (1 - pow(abs(2 * fract(piece) - 1), 6)), lower = width * (0.35 + 0.25 * random(floor(piece)) + 0.8 * point * point);
    return drawnEdge(min(lower - below / 0.28, 0.7 * width + below / 0.12), 0.09);
}

// Below and on the side away from the light, hair has one shade, whose border runs out in points along the strands.
float lightOnHair() {
    vec3 up = normalize(_Skull[1] + 1e-9), outward = normalize(worldPos - _Skull[0]);
    float facing = dot(outward, normalize(_DrawnKey.xyz + 0.5 * up));
    float point = foldLine.x < -0.5 ? 0 : drawnPointAt(1.9 * strandPlace.x);   // What other hair covers only shows in specks.
    return drawnEdge(facing, 0.45 * point - 0.05);
}

// A shadow between two locks gets wider from the roots to the gap between their tips. `place` is that of penLine.
float shadowBetweenLocks(vec2 place) {
    float number = floor(place.x + 0.5), start = 0.6 + 0.15 * random(number + 0.5), width = 0.08 + 0.16 * random(number + 0.75);
    float grown = smoothstep(start, 0.95, place.y) * facesViewer();
    return step(0, number) * min(20 * grown, 1) * drawnEdge(width * grown - abs(place.x - number), 0.02);
}
#endif

bool reaches(vec2 place, float cover, vec2 lock) {
#ifdef MARKS
    float hairline = step(lock.y, 0.3) * 0.8 * pointAt(1.6 * lock.x);
    float point = min(PointLength / max(place.y, 0.1), 0.35);   // as a part of the lock
    return lock.y <= 1 - point * abs(2 * fract(lock.x) - 1) && cover >= hairline;
#elif defined DRAFT
    return cover > Solid;
#else
    float across = strandsPerRepeat * place.x, number = floor(across), fromMiddle = 2 * (across - number) - 1;
    // Single strands come out of the skin, and end in tufts.
    float tufts = TuftsPerRepeat * place.x + 0.3 * sin(9 * place.x), tuft = floor(tufts), fromTuft = abs(2 * (tufts - tuft) - 1);
    float end = 0.65 * random(number) + 0.35 * fromMiddle * fromMiddle;
    return cover > mix(end, 0.6 * random(tuft) + 0.4 * fromTuft, 0.75 * smoothstep(0.15, 0.25, place.y));
#endif
}

#ifdef MARKS
// Whether it is hair in the nape that is seen past the neck, from its edge. It would be a blot of ink.
bool isBlot() {
    float size = length(_Skull[1]);
    vec3 fromHead = (worldPos - _Skull[0]) / max(size, 1e-6), up = _Skull[1] / max(size, 1e-6), front = normalize(_Skull[2] + 1e-9);
    vec3 toHead = viewDirection(worldPos);
    float height = dot(fromHead, up), aside = length(fromHead - height * up);
    float fromFront = -dot(toHead, front) - 2 * max(dot(toHead, up), 0);   // 0 from below, where more of the hair is seen
    bool isNape = height < -0.3 && aside < 0.65 && dot(fromHead, front) < -0.3;
    return isNape && abs(dot(normalize(surfaceNormal), toHead)) < 0.5 * smoothstep(0.4, 0.8, fromFront);
}
#endif

void leaveOutSamples() {
#ifdef MARKS
    if (isBlot()) discard;
#endif
#ifdef DRAFT
    if (!reaches(strandPlace, tint.a, foldLine)) discard;
#else
    // The ends of strands that are thinner than one and a half pixels would be dots, so these join.
    float perPixel = strandsPerRepeat * length(vec2(dFdx(strandPlace.x), dFdy(strandPlace.x)));
    strandsPerRepeat *= exp2(-max(ceil(log2(1.5 * perPixel)), 0));
    int mask = 0;
    for (int i = 0; i < 4; i++) {
        vec2 place = placeOnStrand(interpolateAtSample(texCoord, i), interpolateAtSample(spread, i));
        mask |= int(reaches(place, interpolateAtSample(tint, i).a, interpolateAtSample(foldLine, i))) << i;
    }
    gl_SampleMask[0] = mask;
#endif
}

#ifdef MARKS
// A pen draws the hair with a few lines that follow the strands: a short stroke from the roots, and a long one that swells toward the gap
// between two tips. `place` says between which lines it is, or with a negative number that there are none, and how far from the roots to the
// tips. The trace of ink everywhere keeps out lines around single locks.
vec2 penLine(vec2 place) {
    float number = floor(place.x + 0.5), start = 0.12 + 0.25 * random(number), weight = random(number + 0.25);
    // Two lines side by side would darken the hair, and so would most lines in a whole figure.
    float viewMetres = 2 / (_Projection[1][1] * gl_FragCoord.w), next = max(random(number - 0.75), random(number + 1.25));
    float width = step(0, number) * step(0.2 * next, weight) * smoothstep(1.6, 0.8, viewMetres * (1 - weight)) * (0.9 + 0.5 * weight);
    // Strokes on the wide locks between them flow from the crown and taper off.
    float across = 1.2 * strandPlace.x, cell = floor(across), fromStroke = across - cell - 0.3 - 0.4 * random(cell + 0.4);
    float from = 0.05 + 0.3 * random(cell + 0.6), along = clamp((place.y - from) / (0.5 + 0.2 * random(cell + 0.8)), 0, 1);
    float cellsOfLock = length(vec2(dFdx(across), dFdy(across))) / max(length(vec2(dFdx(place.x), dFdy(place.x))), 1e-6);
    float fromLine = abs(place.x - number), stroke = 3 * along * (1 - along) * smoothstep(1.3, 0.7, viewMetres);
    stroke *= smoothstep(0.2, 0.35, fromLine) * smoothstep(0.9, 1.3, cellsOfLock);
    vec2 line = vec2(place.x - number, width * smoothstep(start - 0.1, 0.7, place.y) * smoothstep(1, 0.8, place.y));
    if (abs(fromStroke) < fromLine * cellsOfLock) line = vec2(fromStroke / cellsOfLock, stroke);
    return vec2(line.x, 1e-5 + line.y * facesViewer());
}
#endif

void main() {
    leaveOutSamples();
    vec4 strands = texture(_BaseMap, strandPlace * vec2(2, 1)), plain = textureLod(_BaseMap, strandPlace, 16);
    // Strands lie in tufts, which are still seen where each is finer than a pixel.
    strands.rgb *= mix(vec3(1), texture(_BaseMap, strandPlace * vec2(0.43, 0.3)).rgb / max(plain.rgb, 1e-3), 0.7);
    float light = dot(strands.rgb, vec3(1)) / max(dot(plain.rgb, vec3(1)), 1e-3) - 1;
#ifdef LOOKS
    // A drawing has a few lines and shadows between locks and one highlight, but no strands.
    float drawn = look(BASE, vec4(0)).a;
    float shine = smoothstep(0.2, 0.4, _Smoothness) * band(), tone = (1 + 0.5 * shine) * (1 - 0.3 * shadowBetweenLocks(foldLine));
    tone *= mix(0.68, 1, lightOnHair());
    // Without gloss, hair would be darker and greyer than in a photograph. The colours of drawings turn brown to red.
    vec3 pure = vec3(1.29, 1.36, 1.28) * mix(vec3(dot(plain.rgb, vec3(0.3, 0.6, 0.1))), plain.rgb, 1.12);
    strands = mix(strands * tint, vec4(pure * tone, 1), drawn);
#else
    strands *= tint;
#endif
#ifdef MARKS
    inkedLine = penLine(foldLine);
#endif
    Surface s = surfaceOf((strands * _BaseColor).rgb, _Smoothness, _Metallic, HAIR);
    s.normal = normalize(surfaceNormal);   // Locks that have fallen over are seen from inside.
    // Tufts are round.
    vec2 tuftPlace = strandPlace * vec2(0.43, 0.3);
    float tilt = texture(_BaseMap, tuftPlace + vec2(0.008, 0)).g - texture(_BaseMap, tuftPlace - vec2(0.008, 0)).g;
    s.normal = normalize(s.normal + 0.8 * tilt / max(plain.g, 1e-3) * cross(s.normal, normalize(strand + 1e-6)));
    // Strands lean out of the hair, or highlights would be smooth. Where they turn a lot, as at a whorl, there is no common direction.
    s.strand = vec4(normalize(strand + (1.5 * light + 1e-4) * s.normal), 1.5 * dot(strand, strand));
    emitLitPixel(vec4(lightSurface(s), 1));
}
#endif
