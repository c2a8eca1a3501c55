#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Finds the lines that an artist would trace: where one thing covers or touches another, where one part of a thing covers another part, and,
// thinner, along hard edges. A line takes the colour of the nearer surface and lies outside it. Where two surfaces touch, each gets half.
#define TILES
#include "Effects/marks"
#ifdef FOCUS
#include "Effects/focus"
#endif
uniform sampler2D _Tiles;    // see OutlineTiles
uniform vec2 _Widths;       // in pixels; x: environment, y: characters
uniform int _Rings;          // how often to search for wide lines
uniform vec2 _Strengths;
uniform vec3 _EnvironmentTint;
uniform vec3 _CharacterTint;

#ifdef VERTEX
// A software renderer saves more by not drawing a tile than by ending its loops early.
void main() {
    ivec2 count = textureSize(_Tiles, 0), tile = ivec2(gl_VertexID / 6 % count.x, gl_VertexID / 6 / count.x);
    int corner = gl_VertexID % 6;
    ivec2 end = ivec2(corner == 1 || corner == 2 || corner == 4, corner == 2 || corner >= 4);
    vec2 place = vec2((tile + end) * TileSize) / vec2(textureSize(_MainTex, 0));
    gl_Position = vec4(texelFetch(_Tiles, tile, 0).r > 0.5 ? 2 * place - 1 : vec2(-1), 0, 1);
}
#endif

#ifdef FRAGMENT
// Steps in depth, relative to the distance.
const float Touching = 0.004;    // surfaces that are closer share their line
const float Fold = 0.008;        // more is neither an edge between two faces that meet nor a wrinkle

const float ThinPart = 0.5;      // the width of thin lines, as a part of the whole
const float InkMetres = 0.025;   // the widest line, as if it were drawn on the thing; small figures would drown in a wider one
const float FarPart = 0.3;       // the width of the farthest lines, as a part of the whole

ivec2 p;
ivec2 room;                      // how far the border of the picture is from p
float q, perDepth, pixel;        // the inverse depth at p, its reciprocal, and the size of a pixel at a distance of 1 m
vec4 here;                       // the marks
float strength;
vec2 toSurface;                  // to which the line belongs
float nearest;                   // the largest inverse depth of a surface that has a line here

// The squared distance in metres of two places on the resting body.
float apart(vec4 a, vec4 b) {
    vec3 difference = 2 * (a.gba - b.gba);
    return dot(difference, difference);
}

// Whether a neighbour belongs to another thing. Details such as eyes belong to whatever they touch.
float isOther(vec4 mark) { return float(abs(mark.r - here.r) > 0.002 && min(abs(mark.r - 0.5), abs(here.r - 0.5)) > 0.003); }

float widthOf(vec4 mark, float inverseDepth) {
    float widest = mark.r > 0.5 ? _Widths.y : _Widths.x;
    return clamp(InkMetres * inverseDepth / pixel, FarPart * widest, widest);
}

void propose(float found, vec2 direction, float inverseDepth) {
    if (found > strength) {
        strength = found;
        toSurface = direction;
    }
    if (found > 0) nearest = max(nearest, inverseDepth);
}

// Considers a line between p and the surface there. `rise` says how far that is before the plane of p.
void compare(vec4 mark, float there, float rise, float limb, vec2 direction, float distancePx) {
    float gap = apart(mark, here), other = isOther(mark), side = clamp((there - q) * perDepth / Touching, -1, 1);
    // Limbs that touch have no step between them, but lie far apart on the resting body. So do the ends of a long way over one surface.
    other = max(other, min(mark.r, here.r) > 0.5 ? sat((gap - limb) * 100) : 0);
    float cover = sat((rise / Fold - 1) / 2);   // A line tapers where the step ends.
    bool isTheirs = side + (mark.r > here.r ? 0.5 : -0.5) > 0;
    float reach = (isTheirs ? widthOf(mark, there) : widthOf(here, q)) * max(other * (0.5 + 0.5 * side), cover);
    propose(sat(reach - distancePx + 1), isTheirs ? direction * (distancePx + 1.5) : -1.5 * direction, isTheirs ? there : q);
}

void search(vec2 direction, float distancePx) {
    ivec2 o = clamp(ivec2(round(direction * distancePx)), -room, room);
    float a = sceneInverseDepth(p + o), b = sceneInverseDepth(p - o), rise = (a + b - 2 * q) * perDepth;
    vec4 markA = markAt(p + o), markB = markAt(p - o);
    float limb = 0.05 + 2 * distancePx * pixel * perDepth;
    distancePx = max(distancePx, 1);
    compare(markA, a, a > b ? rise : 0, limb * limb, direction, distancePx);
    compare(markB, b, a > b ? 0 : rise, limb * limb, -direction, distancePx);
    // The edge pixels of the nearer surface are antialiased with what is behind, and would show as a pale seam. A smaller step
    // is only the curve of a surface that turns away.
    float rim = max(max(isOther(markA), isOther(markB)), sat(-rise / Fold - 5)) * sat(2 - (max(a, b) - q) * perDepth / Touching);
    propose(sat(widthOf(here, q) * ThinPart / 2 - distancePx + 1) * rim, (a > b ? -1.5 : 1.5) * direction, q);
}

void begin() {
    q = sceneInverseDepth(p);
    perDepth = 1 / q;
    here = markAt(p);
}

const vec2 Axes[2] = vec2[](vec2(1, 0), vec2(0, 1));

// How much the marks turn between two opposite points, and whether both lie on this thing. The middle is a corner of the pixel. From there,
// the ends of the thinnest pen are the centres of pixels. Between these, the marks would be blurred, and a line would have beads.
vec2 turnAcross(vec2 offsetPx) {
    vec2 uv = (gl_FragCoord.xy + 0.5) / vec2(textureSize(_Marks, 0)), o = offsetPx / vec2(textureSize(_Marks, 0));
    vec4 a = texture(_Marks, uv + o), b = texture(_Marks, uv - o), turn = abs(a - b);
    return vec2(max(turn.g, max(turn.b, turn.a)), step(max(abs(a.r - here.r), abs(b.r - here.r)), 0.002));
}

// The faces of a thing have marks of 0 and 1, and narrow ones 0.5. An edge is drawn with a pen of eight corners, which is as wide as a pixel
// at least; thinner lines are paler instead. Around a narrow face there is one line if it is no wider than that, or else none.
float hardEdge() {
    const vec2 directions[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(0.7, 0.7), vec2(0.7, -0.7));
    float width = widthOf(here, q) * ThinPart, reach = max(width, 1) / 2, found = 0;
    if (here.r > 0.498) return 0;
    vec2 across = directions[0];
    for (int i = 0; i < 4; i++) {
        vec2 turn = turnAcross(directions[i] * reach);
        if (turn.x * turn.y > found) {
            found = turn.x * turn.y;
            across = directions[i];
        }
    }
    if (found == 0) return 0;
    // The nearer points may lie on the border of a face, where the marks are mixed.
    float beyond = floor(reach) + 1.5, turn = max(turnAcross(across * beyond).x, turnAcross(across * (beyond + 1)).x);
    return found * min(width, 1) * sat(2 * turn - 1);
}

void findLine(float hard) {
    begin();
    strength = hard;
    toSurface = vec2(0);
    float near = max(widthOf(here, q) * ThinPart / 2, 1), widest = max(_Widths.x, _Widths.y);
    for (int i = 0; i < 2; i++) search(Axes[i], near);
    if (_Rings == 0) return;
    // Each sample looks in six other directions. With the same ones, the line around a tip would be a brush.
    for (int i = 0; i < 3; i++) {
        float angle = radians(60 * i + 15 * sampleIndex);
        vec2 direction = vec2(cos(angle), sin(angle));
        for (int k = 1; k <= _Rings; k++) search(direction, widest * k / _Rings);
    }
}

void main() {
    p = ivec2(gl_FragCoord.xy);
    pixel = 2 * _HalfExtent.y / float(textureSize(_CameraDepth, 0).y);
    // A surface that is cut off by the border of the image would look like an edge, so nothing is compared with what lies outside.
    room = min(p, textureSize(_MainTex, 0) - 1 - p);
    begin();
    here = texelFetch(_Marks, p, 0);
    float hard = hardEdge();
    float sum = 0, strongest = 0;
    vec2 owner = vec2(0);
    nearest = hard > 0 ? q : 0;
    // A detail narrower than a pixel lies on the centres of some pixels only. A nearly upright or level line along it would be dashed.
    for (sampleIndex = 0; sampleIndex < SAMPLES; sampleIndex++) {
        findLine(hard);
        sum += strength / SAMPLES;
        if (strength > strongest) {
            strongest = strength;
            owner = toSurface;
        }
    }
    ivec2 from = clamp(p + ivec2(round(owner)), ivec2(0), textureSize(_MainTex, 0) - 1);
    // In linear light, half a pixel of ink would hardly darken it, and thin lines would be paler in a small picture than in a large one.
    float ink = sum * (1.75 - 0.75 * sum);
    float character = step(0.5, texelFetch(_Marks, from, 0).r), opacity = ink * mix(_Strengths.x, _Strengths.y, character);
    vec4 surface = texelFetch(_MainTex, from, 0);
    vec3 tint = mix(_EnvironmentTint, _CharacterTint, character);
    result = vec4(min(surface.rgb / max(surface.a, 1e-3), 1) * tint * opacity, opacity);
#ifdef FOCUS
    secondResult = vec4(0.5 + 0.5 * radiusAt(nearest) / _Focus.z);
#endif
}
#endif
