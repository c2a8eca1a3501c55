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
uniform vec2 _LightSide;     // the direction from which characters get most of their light, in the picture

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
const float HairFold = 0.03;     // the same for hair

const float FineFold = 0.0029;   // skin that covers itself by more has a fine line

// How far apart two places of a resting body are, in metres, between which there is a line. Crumpled cloth touches itself.
const float SkinLimb = 0.05, ClothLimb = 0.12;

const float ThinPart = 0.5;      // the width of lines along hard edges and between closed lips, as a part of the whole
const float FinePart = 0.35;     // the same for other lines within a face or a hand
const float FirstSkin = 0.751, FirstHair = 0.939;   // see DrawItem.Thing
// The widest lines of the environment and of characters, as if they were drawn on the thing. Distant things would drown in wider ones.
const vec2 InkMetres = vec2(0.015, 0.013);
const float HandInkMetres = 0.0035;   // the same for hands and feet, or the ink would fill the gaps between fingers and toes
const float HeadInkMetres = 0.005;    // the same for heads, or it would fill small faces
const float FarPart = 0.35;      // the width of the farthest lines, as a part of the whole
const float Swell = 1.4;         // how much wider lines get in the shade; Outlines.cs has it, too
const float HairPart = 0.95;      // the width of the widest lines around hair, or ink would fill the gaps between its tips

// Places and lengths are counted in samples.
ivec2 p;
ivec2 room;                      // how far the border of the picture is from p
float q, perDepth, unit;         // the inverse depth at p, its reciprocal, and the size of a sample at a distance of 1 m
vec2 slope;                      // of the inverse depth
float steepness;                 // of the surface, as seen; 0 where it faces the viewer
float facing;                    // 0 where skin with lines of its own, or hair, is seen from its edge; more would double its outline
vec4 here;                       // the marks
float ink;                       // see inkOf in light.glsl; a trace of it is not drawn
float strength;
vec2 toSurface;                  // to which the line belongs
float nearest;                   // the largest inverse depth of a surface that has a line here

float largest(vec3 v) { return max(v.r, max(v.g, v.b)); }

// The squared distance in metres of two places on the resting body.
float apart(vec4 a, vec4 b) {
    vec3 difference = 2 * (a.gba - b.gba);
    return dot(difference, difference);
}

// Of two places, whether one lies on a detail such as an eye.
bool isDetail(vec4 mark) { return min(abs(mark.r - 0.5), abs(here.r - 0.5)) < 0.003; }

// Whether a neighbour belongs to another thing. Details belong to whatever they touch.
float isOther(vec4 mark) { return float(abs(mark.r - here.r) > 0.002 && !isDetail(mark)); }

// From 0 on the neck to 1.
float isHead(vec4 mark) { return step(abs(mark.g - 0.5), 0.1) * sat(8.3 - 20 * mark.a); }

float widthOf(vec4 mark, float inverseDepth) {
    int kind = int(mark.r > 0.5);
    // The arms of a resting body are stretched out to the sides. Lines taper along the forearm and the ankle.
    float widest = Across * _Widths[kind], aside = abs(mark.g - 0.5), hand = kind * max(sat(10 * aside - 2.5), sat(1.9 - 14 * mark.b));
    float isHair = step(FirstHair, mark.r), head = kind * max(isHair, isHead(mark));
    float most = mix(widest, HairPart * widest, isHair);
    vec3 widths = clamp(vec3(InkMetres[kind], HandInkMetres, HeadInkMetres) * inverseDepth / unit, FarPart * widest, most);
    return mix(mix(widths.x, widths.y, hand), widths.z, head);
}

void propose(float found, vec2 direction, float inverseDepth) {
    if (found > strength) {
        strength = found;
        toSurface = direction;
    }
    if (found > 0) nearest = max(nearest, inverseDepth);
}

// Half the width of a thin line, as a part of the whole. That of a mouth is wider than one between fingers.
float thinHalf() { return ThinPart / 2 * (1 + 0.7 * isHead(here)); }

// Considers a line between p and the surface there, and returns how far it reaches. `rise` says how far that is before the plane of p.
float compare(vec4 mark, float there, float rise, float limb, vec2 direction, float distance, bool isNear) {
    float other = isOther(mark), side = clamp((there - q) * perDepth / Touching, -1, 1);
    float order = mark.r - here.r + (isNear ? 0.001 * (direction.x + direction.y) : 0);   // A fine line lies on one side.
    bool isTheirs = side + (order > 0 ? 0.5 : -0.5) > 0;
    float body = min(mark.r, here.r), isHair = step(FirstHair, body);
    // 1 where the skin has lines of its own, among which those of smaller steps would be scratches
    float drawn = step(0.002, ink) * step(FirstSkin, body);
    // A line tapers where the step ends. Locks that lie on each other have the lines of the pen.
    float isNose = step(FirstSkin, body) * isHead(here) * step(abs(here.g - 0.5), 0.018);   // It has a short line.
    float isCloth = step(0.5, body) - step(FirstSkin, body);
    float fold = mix(Fold * (1 + 1.3 * isNose + 2 * isCloth), HairFold, isHair);
    // Within a character, lines swell where one part lies far before the other.
    float within = body > 0.5 ? mix(0.75, 1, max(sat(abs(there - q) * perDepth * perDepth / 0.15), max(isHead(here), isHair))) : 1;
    float cover = within * facing * sat((rise / fold - 1 - 1.5 * drawn) / 2);
    // Limbs that touch have no step between them, but lie far apart on the resting body. So do the ends of a long way over one surface.
    float gap = body > 0.5 ? apart(mark, here) - limb : 0;
    other = within * max(other, sat(80 * gap - 0.5));
    if (isNear) {
        // Where that way is shorter, as between the lips, the line is thin, and each side gets half. Small faces only get one half.
        // It is fine where skin covers itself by a little. In a hollow and on a slope, that takes more. Locks would be scratched,
        // and so would skin that has lines of its own.
        float hollow = abs(rise - (there - q) * perDepth), step = 0;
        if (body > FirstSkin && body < FirstHair) step = (1 - drawn) * ((rise - hollow) / FineFold - 1);
        step *= mix(1, sat(4 - steepness), isHead(here));   // Beside the outline of a face, these would be scratches.
        float share = isTheirs ? 1 : sat(2 - distance * unit * perDepth / 0.002);
        // The line of the mouth tapers at its corners. In armpits, cloth that touches cloth would have scratches.
        float between = (1 - isCloth) * thinHalf() * share * sat(mix(300, 100, isHead(here)) * gap);
        cover = max(cover, facing * max(between, mix(FinePart, ThinPart, isNose) * sat(3 * step)));
    }
    cover *= mix(1, HairPart, isHair);   // Locks lie close together where the hair turns away.
    // Beyond the nose, the other eye is so narrow that whole lines would fill it.
    if (isDetail(mark)) cover *= ThinPart;
    // A pen presses harder on the side of a character that lies in the shade. Lines of heads are thin already.
    float toLight = dot(isTheirs ? -direction : direction, _LightSide), isCharacter = step(0.5, max(mark.r, here.r));
    vec2 press = mix(vec2(Swell, 0.3), vec2(Swell, 0.8), max(isHair, max(isHead(here), isHead(mark))));
    float weight = mix(1, mix(press.x, press.y, sat(0.5 + 0.65 * toLight)), isCharacter);
    float reach = weight * (isTheirs ? widthOf(mark, there) : widthOf(here, q)) * max(other * (0.5 + 0.5 * side), cover);
    propose(sat(reach - distance + 1), direction * (isTheirs ? distance + 1.5 * Across : -1.5 * Across), isTheirs ? there : q);
    return reach;
}

// The inverse depth in the middle of a sample's quarter of the pixel. The sample itself lies an eighth of a pixel beside it, and even a floor
// would have steps.
float depthAt(ivec2 p) {
    ivec2 odd = 2 * (p & 1) - 1;
    return sceneInverseDepth(p) - (Across - 1) * 0.25 * dot(slope, vec2(-odd.y, odd.x));
}

// Returns how far the lines around what is there reach.
float search(vec2 direction, float distance, bool isNear) {
    ivec2 o = clamp(ivec2(round(direction * distance)), -room, room);
    float a = depthAt(p + o), b = depthAt(p - o), rise = (a + b - 2 * q) * perDepth;
    vec4 markA = markAt(p + o), markB = markAt(p - o);
    float limb = (here.r > 0.5 && here.r < FirstSkin ? ClothLimb : SkinLimb) + 2 * distance * unit * perDepth;
    float reachA = compare(markA, a, a > b ? rise : 0, limb * limb, direction, distance, isNear);
    float reachB = compare(markB, b, a > b ? 0 : rise, limb * limb, -direction, distance, isNear);
    if (!isNear) return max(reachA, reachB);
    // The edge pixels of the nearer surface are antialiased with what is behind, and would show as a pale seam. A smaller step
    // is only the curve of a surface that turns away.
    float rim = max(max(isOther(markA), isOther(markB)), sat(-rise / Fold - 5)) * sat(2 - (max(a, b) - q) * perDepth / Touching);
    propose(sat(widthOf(here, q) * ThinPart / 2 - distance + 1) * rim, (a > b ? -1.5 : 1.5) * Across * direction, q);
    return 0;
}

void begin() {
    q = depthAt(p);
    perDepth = 1 / q;
    here = markAt(p);
}

const vec2 Axes[2] = vec2[](vec2(1, 0), vec2(0, 1));

vec4 blurredMark(vec2 offsetPx) { return texture(_Marks, (gl_FragCoord.xy + offsetPx) / vec2(textureSize(_Marks, 0))); }

float turnAt(vec2 offsetPx) { return largest(abs(blurredMark(offsetPx) - blurredMark(-offsetPx)).gba); }

float isHere(vec4 mark) { return step(abs(mark.r - here.r), 0.002); }

// The marks of faces are 0 and 1. Those that are too narrow to have edges, such as strings, have 0.5. Returns the marks of what lies behind
// these, and whether the pixel shows any of it.
vec4 faceAt(vec4 mark) {
    vec3 set = mark.gba - 0.5;
    float seen = largest(abs(set));
    return vec4(0.5 + 0.5 * set / max(seen, 0.05), step(0.05, seen));
}

// An edge between two faces is drawn with a pen of eight corners. The sum of the marks at two of them and in the middle says how far from the
// middle the edge lies. That is more precise than a pixel, which is wider than many of these lines.
float hardEdge() {
    const vec2 directions[4] = vec2[](vec2(1, 0), vec2(0, 1), vec2(0.7, 0.7), vec2(0.7, -0.7));
    float radius = widthOf(here, q) * ThinPart / Across / 2, reach = max(radius, 1), part = radius / reach, found = 0, most = 0;
    if (here.r > 0.498) return 0;
    vec4 middle = faceAt(here);
    vec2 across = directions[0];
    for (int i = 0; i < 4; i++) {
        vec4 markA = blurredMark(reach * directions[i]), markB = blurredMark(-reach * directions[i]), a = faceAt(markA), b = faceAt(markB);
        vec3 ends = mix(b, a, a.w).rgb + mix(a, b, b.w).rgb, place = ends + mix(ends / 2, middle.rgb, middle.w) - 1;
        float line = largest(clamp(place + part, 0, 1) - clamp(place - part, 0, 1));
        found = max(found, line * isHere(markA) * isHere(markB) * max(a.w, b.w));
        float turn = largest(abs(a - b).rgb);
        if (turn > most) {
            most = turn;
            across = directions[i];
        }
    }
    if (found == 0 || radius <= 1) return found;
    // A face that is hardly wider than a pixel would get a line for each corner of a wide pen.
    float beyond = max(turnAt(across * (reach + 1.25)), turnAt(across * (reach + 2.25)));
    return found * sat(2 * beyond - 1);
}

void findLine(float hard, int number) {
    begin();
    strength = hard;
    toSurface = vec2(0);
    float near = max(widthOf(here, q) * thinHalf(), 1), widest = (_Rings > 1 ? Swell : 1) * Across * max(_Widths.x, _Widths.y);
    for (int i = 0; i < 2; i++) search(Axes[i], near, true);
    if (_Rings == 0) return;
    // Each sample looks in six other directions. With the same ones, the line around a tip would be a brush.
    for (int i = 0; i < 3; i++) {
        float angle = radians(60 * i + 15 * number);
        vec2 direction = vec2(cos(angle), sin(angle));
        float reach = search(direction, widest, false), gap = widest / _Rings;
        if (reach > 1 && reach < widest) gap = reach / max(_Rings - 1, 1);   // One ring lies where the line ends.
        for (int k = 1; k < _Rings; k++) search(direction, gap * k, false);
    }
}

// The smaller one of the slopes to both sides, because there may be an edge on one of them.
float slopeAlong(ivec2 axis) {
    float middle = sceneInverseDepth(p), a = sceneInverseDepth(p + Across * axis) - middle, b = middle - sceneInverseDepth(p - Across * axis);
    return (abs(a) < abs(b) ? a : b) / Across;
}

void main() {
    ivec2 pixel = ivec2(gl_FragCoord.xy), size = Across * textureSize(_MainTex, 0);
    p = Across * pixel;
    unit = 2 * _HalfExtent.y / float(size.y);
    slope = vec2(slopeAlong(ivec2(1, 0)), slopeAlong(ivec2(0, 1)));
    begin();
    here = texelFetch(_Marks, pixel, 0);
    ink = texelFetch(_MainTex, pixel, 0).a - 1;
    steepness = length(slope) * perDepth / unit;
    facing = ink > 0.002 && here.r > FirstSkin ? sat((here.r < FirstHair ? 4 : 2) - steepness) : 1;
    float hard = hardEdge();
    float sum = 0, strongest = 0;
    vec2 owner = vec2(0);
    nearest = hard > 0 ? q : 0;
    for (int i = 0; i < SAMPLES; i++) {
        p = Across * pixel + ivec2(i & 1, i >> 1);
        // A surface that is cut off by the border of the image would look like an edge, so nothing is compared with what lies outside.
        room = min(p, size - 1 - p);
        findLine(hard, i);
        sum += strength / SAMPLES;
        if (strength > strongest) {
            strongest = strength;
            owner = toSurface;
        }
    }
    ivec2 from = clamp(pixel + ivec2(round(owner / Across)), ivec2(0), textureSize(_MainTex, 0) - 1);
    // Only some samples look from the end of a wide line at the tip that it surrounds.
    if (_Rings > 2) sum = sat(2 * sum - 0.5);
    if (ink > max(sum, 0.02)) {
        sum = ink;
        from = pixel;
        nearest = q;
    }
    float character = step(0.5, texelFetch(_Marks, from, 0).r), opacity = sum * mix(_Strengths.x, _Strengths.y, character);
    vec4 surface = texelFetch(_MainTex, from, 0);
    vec3 tint = mix(_EnvironmentTint, _CharacterTint, character);
    result = vec4(min(surface.rgb / max(surface.a, 1e-3), 1) * tint * opacity, opacity);
#ifdef FOCUS
    secondResult = vec4(0.5 + 0.5 * radiusAt(nearest) / _Focus.z);
#endif
}
#endif
