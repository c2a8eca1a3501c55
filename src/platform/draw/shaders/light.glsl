// The lighting model. Every lit shader fills a Surface and passes it to lightSurface. The block's layout must match LightBlock.cs.
// Optional features are behind the keywords of LightKeywords.cs, because software renderers execute both sides of a branch and one
// extra iteration of a loop. CHARACTER selects a cheaper variant for moving pictures; see Painter.VariantFor.

const int MaxLights = 16, MaxMaps = 5;

layout(std140, binding = 1) uniform Lights {
    vec4 _SkyLight[9];                 // spherical harmonics; see skyLight
    vec4 _LightPosition[MaxLights];    // world space; w: 1 / range, 0 for directional lights
    vec4 _LightDirection[MaxLights];   // opposite to the direction of the light; w: the strength of rims
    vec4 _LightColor[MaxLights];       // colour times intensity; w: cookie size, 0 for none
    vec4 _LightCone[MaxLights];        // scale and offset of the cone's cosine, shadow map index, shadow strength
    mat4 _ToShadowMap[MaxMaps];        // world to shadow map (0..1); the first is the main light's
    vec4 _ShadowParams[MaxMaps];       // texel size in metres (at 1 m for spot and point lights), texel size in uv, tap spacing,
                                       // and for the main light the depth of the map relative to its width
    vec4 _ShadowLayer[MaxMaps];        // array layer; for point lights also the near plane and the widening of each face
    vec4 _LightCount;                  // end of the cone lights, end of the point lights, last reflection mipmap, reflection strength
    vec4 _ReflectionRotation;          // sine, cosine
    vec4 _CharacterLook[10];           // see look()
    uvec4 _CharacterLayers;            // x: layer mask
    vec4 _FarMapScale;                 // from the main light's shadow map to that for large objects
    vec4 _FarMapOffset;
    vec4 _FarShadowParams;             // texel size in metres, tap spacing in uv
    vec4 _ToContactMap;                // scale and offset from world xz to uv; zero without a map
    vec4 _AmbientKey;                  // the direction from which characters get most ambient light; w: its strength
    vec4 _DrawnKey;                    // the light that shades drawn characters; w: how far it is the sun
    vec4 _AmbientSlope;                // how much the ambient light on everything else grows along the normal
    vec4 _BlurredSky[3];               // what rough surfaces reflect: the slope along the direction and the mean, for each colour
};
uniform sampler2DShadow _MainShadowMap, _FarShadowMap;
uniform sampler2D _MainShadowDepths;   // the same texture as _MainShadowMap, without comparison
uniform sampler2DArrayShadow _LampShadowMaps;
uniform sampler2DArray _Cookies;
uniform samplerCube _Reflections;
uniform sampler2D _ContactMap;

struct Surface {
    vec3 color;          // linear
    vec3 position;       // world space
    vec3 normal;         // world space, normalized
    vec4 strand;         // the direction of the hair there; w: how far it shines like round strands instead of a surface
    float smoothness;
    float metallic;
    float openness;      // the share of the ambient light that is not occluded
    int style;           // LIT, TOON, SKIN or HAIR
    float drawn;         // the share of drawn shading; lightSurface sets it
    float onBall;        // drawnBall(position, drawn, style)
    float onNeck;        // drawnNeck(position, drawn, style, onBall)
    float onLimb;        // 1 for the skin of the rest of the body in a drawing
    float inFold;        // 1 in a small drawn shadow, such as that of a fold
#ifdef CHARACTER
    vec3 ambient;        // ambientOn(normal)
    vec3 inShadowMap;    // toMainMap(position, normal)
#endif
};

const int LIT = 0, TOON = 1, SKIN = 2, HAIR = 3;

struct LightSample {
    vec3 direction, light;   // to the light; unshadowed colour
    float lit;               // shadow visibility
    float least;             // what a drawn shadow has of the light
};

#ifdef PLAIN
bool isCharacter() { return false; }
#elif defined CHARACTER
bool isCharacter() { return true; }
#else
bool isCharacter() { return (_CharacterLayers.x >> uint(_Layer) & 1u) != 0u; }
#endif

uniform vec3 _Skull[3];   // see SkinnedRenderer.Skull

#ifdef LOOKS
// How far a drawing shades a place like the ball around the head: a face then has one shadow instead of one for every form. The ball ends at
// the jaw, which has its shadow on the neck.
float drawnBall(vec3 position, float drawn, int style) {
    if (style == HAIR) return drawn;   // Its ball contains all of it.
    vec3 fromCenter = position - _Skull[0];
    float size = max(dot(_Skull[1], _Skull[1]), 1e-6), aboveNeck = dot(fromCenter, _Skull[1] + 0.62 * _Skull[2]) / size;
    return drawn * (1 - smoothstep(1.25, 1.5, length(fromCenter) * inversesqrt(size))) * smoothstep(-0.85, -0.7, aboveNeck);
}

// How high a place is on the head: -1 at the chin and 1 at the crown.
float heightOnHead(vec3 position) {
    return dot(position - _Skull[0], _Skull[1]) / max(dot(_Skull[1], _Skull[1]), 1e-6);
}

vec3 fromAxisOfHead(vec3 position) { return position - _Skull[0] - heightOnHead(position) * _Skull[1]; }

vec3 drawnNormal(vec3 position, vec3 normal, float onBall) {
    // The ball is stretched, most of all below, or the chin would be dark at noon, and the shadow would end at the neck.
    vec3 fromCenter = position - _Skull[0];
    float up = heightOnHead(position);
    fromCenter -= _Skull[1] * (up * (up > 0 ? 0.5 : 0.9));
    return normalize(mix(normal, normalize(fromCenter), 0.97 * onBall));
}

// Lamps shade a face like a ball that keeps a little of its form, such as the bridge of the nose.
vec3 lampNormal(Surface s, vec3 form) {
    if (s.style != SKIN) return s.normal;
    vec3 ball = normalize(s.position - _Skull[0]);
    return normalize(mix(s.normal, mix(ball, form, 0.45), s.onBall));
}

// 0 below a value and 1 above it, with a clean edge.
float drawnEdge(float value, float middle, float widthPx) {
    float edge = 0.03;
#ifdef FRAGMENT
    edge = max(widthPx * fwidth(value), 1e-4);
#endif
    return clamp(0.5 + (value - middle) / edge, 0, 1);
}

float drawnEdge(float value, float middle) { return drawnEdge(value, middle, 1.5); }

// A lamp below the face leaves the forehead and the bridge of the nose dark.
float drawnLampEdge(vec3 normal, vec3 direction) {
    float below = max(-dot(direction, _Skull[1]) * inversesqrt(max(dot(_Skull[1], _Skull[1]), 1e-6)), 0);
    return drawnEdge(dot(normal, direction), 0.1 + 0.7 * below);
}

// The way out of the head. Only what stands out from it, such as a hat, casts a shadow on the face.
vec3 outOfHead(vec3 position) {
    vec3 fromCenter = position - _Skull[0];
    float up = heightOnHead(position);
    return fromCenter * (max(1.3 * length(_Skull[1]) / max(length(fromCenter), 1e-3) - 1, 0) * (1 - smoothstep(0.1, 0.25, up)));
}

// The jaw has shade where it faces down. Below the lips, that would look like a beard, and below the brows, like dirt.
float underside(vec3 position, vec3 form, vec3 toLight) {
    float size = max(dot(_Skull[1], _Skull[1]), 1e-6), down = -dot(form, _Skull[1]) * inversesqrt(size);
    float front = dot(position - _Skull[0], _Skull[2]) / size, aboveJaw = heightOnHead(position) + 0.62 * front;
    float onJaw = min(-0.4 - 0.7 * max(0.6 - front, 0) - aboveJaw, aboveJaw + 0.86);   // It ends in a point below the ear.
    float isShade = drawnEdge(min(down - 0.6, onJaw), 0);
    isShade *= step(length(position - _Skull[0]), 1.5 * sqrt(size));   // not on hands
    return isShade * smoothstep(-0.2, 0, dot(toLight, _Skull[1]) * inversesqrt(size));
}

// How far a drawing shades a place like the neck, which is a column in the shadow of an egg. The real shadow would have ragged borders.
float drawnNeck(vec3 position, float drawn, int style, float onBall) {
    float size = length(_Skull[1]), aside = length(fromAxisOfHead(position)) / max(size, 1e-6);
    if (style != SKIN || size == 0) return 0;
    return drawn * drawnEdge(drawn - onBall, 0.5) * smoothstep(-3, -2.5, heightOnHead(position)) * smoothstep(1.6, 1.3, aside);
}

float shadowOfHead(vec3 position, vec3 toLight) {
    const vec3 Radii = vec3(0.72, 1, 0.88);   // to the side, up and to the front
    mat3 head = mat3(cross(_Skull[1], _Skull[2]) * inversesqrt(max(dot(_Skull[1], _Skull[1]), 1e-6)), _Skull[1], _Skull[2]);
    vec3 from = (position - _Skull[0]) * head / (Radii * max(dot(_Skull[1], _Skull[1]), 1e-6)), way = normalize(toLight * head / Radii);
    float before = -dot(from, way);
    return step(0, before) * drawnEdge(1 - length(from + before * way), 0);
}

// The part of a light that a drawn surface gets: all or nothing. Heads have less shade. On arms and legs, it would be too narrow.
float drawnTone(Surface s, LightSample incoming) {
    float border = s.style == SKIN ? mix(-0.18, 0.25, s.onLimb) : 0.15;
    // Sunlight is brighter than a drawing gets, so only the darkest tones of the edge are seen.
    float lit = drawnEdge(dot(s.normal, incoming.direction), border, 3);
    return lit * lit * lit * incoming.lit;
}
#endif

#ifdef VERTEX
// What outlines have to know about a surface; see OutlineFind.glsl. A resting body is about 2 m high and wide.
// An animated thing that is no character has places instead of face marks, which are much larger, and counts as one face.
vec3 markOfVertex() {
    vec3 face = 1000 * vertexMark;
    // Heads count as further back than any other part, by which OutlineFind knows them. The change lies on the neck.
    float size = length(_Skull[1]), fromHead = distance(worldPosition(), _Skull[0]) / max(size, 1e-6);
    float head = size == 0 ? step(abs(_Thing - 0.5), 0.003) : smoothstep(2.3, 1.5, fromHead) * smoothstep(0.17, 0.13, abs(vertexMark.x));
    return isCharacter() ? vertexMark / 2 + vec3(0.5, 0, 0.5 - 0.2 * head) : face * step(dot(face, face), 4);
}
#else
// Where one face turns into another, the edge lies in the middle and is a pixel wide.
vec3 markOf(vec3 mark) { return isCharacter() ? mark : clamp((mark - 0.5) / max(fwidth(mark), 2e-3) + 0.5, 0, 1); }

#ifdef MARKS
uniform float _Pen;   // the width of the outlines of characters, as a part of the picture's height

// The part of a pixel that is covered by the line of a fold. `line` is the place across it and its thickness, as a part of an outline's.
// `slope` is how much the place changes from one pixel to the next. Around a line there is a trace of ink, which OutlineFind knows.
float inkOf(vec2 line, float slope) {
    const float Trace = 0.015;
    const float WidestMetres = 0.005;
    float viewMetres = 2 / (_Projection[1][1] * gl_FragCoord.w);
    float radius = 0.5 * line.y * min(_Pen, WidestMetres / viewMetres) * _Size.y, distance = abs(line.x) / max(slope, 1e-7);
    return max(clamp(min(distance + 0.5, radius) - max(distance - 0.5, -radius), 0, 1), step(1e-6, line.y) * Trace);
}
#endif
#endif

// Indices into _CharacterLook, the shading adjustments for characters. Some entries hold an extra parameter in w.
const int BASE = 0, INDIRECT = 1, INDIRECTMIN = 2, MAINLIGHT = 3, OTHERLIGHTS = 4, GLOSS = 5,
    SHADOWTINT = 6, RIM = 7, MULTIPLY = 8, MIX = 9;
#ifdef LOOKS
vec4 look(int which, vec4 fallback) { return isCharacter() ? _CharacterLook[which] : fallback; }
#else
vec4 look(int which, vec4 fallback) { return fallback; }
#endif

// The ambient light that a white diffuse surface reflects.
vec3 skyLight(vec3 n) {
    return max(vec3(0), _SkyLight[0].rgb + _SkyLight[1].rgb * n.x + _SkyLight[2].rgb * n.y + _SkyLight[3].rgb * n.z
        + _SkyLight[4].rgb * (n.x * n.y) + _SkyLight[5].rgb * (n.y * n.z) + _SkyLight[6].rgb * (2 * n.z * n.x)
        + _SkyLight[7].rgb * (n.z * n.z - n.x * n.x) + _SkyLight[8].rgb * (3 * n.y * n.y - 1));
}

// Returns the place in the contact map, and the height. That is above all contact shadows where there are none: without a map, and for
// characters, which have their own occlusion in their vertices. Sides take the place before them: the edge of their own shadow, on
// which they stand, would draw stripes on them.
vec3 toContactMap(vec3 position, vec3 normal) {
    return vec3((position.xz + 0.08 * normal.xz) * _ToContactMap.xy + _ToContactMap.zw, _ToContactMap.x > 0 && !isCharacter() ? position.y : 1);
}

// Contact shadows lie on floors at the height of the ground plane, and fade out up the sides of what stands on them. `coord` is
// toContactMap(position, normal), and `up` the vertical part of the normal. The map also has one contact for each
// place that is higher, such as on a sofa or a step, and its height.
float groundOpenness(vec3 coord, float up) {
    vec4 map = textureLod(_ContactMap, coord.xy, 0);
    float onFloor = clamp(2 - 40 * abs(coord.z), 0, 1), onSide = max(0.8 - abs(coord.z), 0);
    float onTop = clamp(1.75 - 25 * abs(coord.z - 0.8 * map.r), 0, 1);
    up = max(up, 0);
    return (1 - mix(onSide * onSide, onFloor, up) * map.a) * (1 - up * onTop * map.g);
}

// A broad light in the sky's average colour, and what the surroundings reflect of it from the other side.
vec3 ambientKey(vec3 normal) {
    float facing = dot(normal, _AmbientKey.xyz), key = max(0.3 + 0.7 * facing, 0), reflected = max(0.2 - 0.8 * facing, 0);
    return _SkyLight[0].rgb * (key * key * sqrt(key) * _AmbientKey.w + 0.6 * reflected * reflected);
}

// A sky's light is too even to show form, so characters get most of it from one side.
vec3 ambientOn(vec3 normal) {
    vec3 light = skyLight(normal);
    return isCharacter() ? 0.15 * light + ambientKey(normal) : light * (1 + dot(normal, _AmbientSlope.xyz));
}

// The share of the ambient light that reaches an occluded surface. Light that bounces within a crease takes on the surface's colour, which
// keeps occluded skin warm instead of grey.
vec3 bounced(vec3 color, float openness) { return openness / (1 - 0.6 * min(color, 1) * (1 - openness)); }

// How much light the cheeks reflect to the sides of the nose, which would be one dark patch with the corner of the eye.
float besideNose(Surface s) {
    float size = max(length(_Skull[1]), 1e-6);
    vec3 from = (s.position - _Skull[0]) / size, front = _Skull[2] / size, aside = cross(_Skull[1], _Skull[2]) / (size * size);
    return abs(dot(s.normal, aside)) * smoothstep(0.4, 0.15, abs(dot(from, aside))) * smoothstep(0.5, 0.7, dot(from, front));
}

// The ambient light on a surface.
vec3 ambientLight(Surface s, LightSample sun) {
    if (s.style == TOON) return skyLight(normalize(s.normal + vec3(0, 2, 0)));
#ifdef CHARACTER
    vec3 light = s.ambient;
#else
    vec3 light = ambientOn(s.normal);
#endif
#ifdef LOOKS
    vec3 fromViewer = 0.5 * skyLight(-_EyeForward.xyz) + 0.16 * _AmbientKey.w * _SkyLight[0].rgb;   // A drawing has even light.
    float tone = s.style == HAIR ? 1.6 : mix(1, mix(0.62, 1, drawnTone(s, sun)), s.style == LIT ? 1 : s.onLimb);
    light = mix(light, fromViewer * tone, s.drawn);
#endif
    if (s.style == SKIN) {
        float fromHead = distance(s.position, _Skull[0]) / max(length(_Skull[1]), 1e-6);
        light += _SkyLight[0].rgb * (0.5 * besideNose(s) * (1 - s.drawn));
        light += _SkyLight[0].rgb * (0.35 * smoothstep(2.3, 1.5, fromHead) * (1 - s.drawn));   // Faces have softer shadows.
        light *= vec3(1.24, 0.99, 0.85);   // scattering beneath the surface keeps skin warm under a blue sky
    }
    if (s.style == LIT && isCharacter()) light += 0.2 * _SkyLight[0].rgb * (1 - s.drawn);   // Folds light each other up.
    // Hair scatters light, too.
    if (s.style == HAIR) light = (light + 0.25 * _SkyLight[0].rgb * (1 - s.drawn)) * mix(vec3(1.12, 0.99, 0.9), vec3(1), s.drawn);
    return light * bounced(s.color, s.openness);
}

vec3 reflection(vec3 direction, float smoothness) {
    direction.xz = vec2(direction.x * _ReflectionRotation.y - direction.z * _ReflectionRotation.x,
        direction.x * _ReflectionRotation.x + direction.z * _ReflectionRotation.y);
    float level = (1 - smoothness) * _LightCount.z;
#ifdef DRAFT
    level = round(level);   // a software renderer would need twice as long to blend two levels
#endif
    return textureLod(_Reflections, direction, level).rgb * _LightCount.w;
}

#ifdef SOFT
const int Taps = 3;   // per axis
#else
const int Taps = 1;
#endif

// Percentage-closer filtering on a grid of taps centred on the position.
float readShadow(sampler2DShadow map, vec3 coord, float spacing) {
    float sum = 0;
    for (int i = 0; i < Taps * Taps; i++)
        sum += texture(map, vec3(coord.xy + spacing * vec2(i % Taps - Taps / 2, i / Taps - Taps / 2), min(coord.z, 1)));
    return sum / (Taps * Taps);
}

#if defined SOFT && defined FRAGMENT
// The sun is not a point: the further away the caster, the wider is the edge of its shadow.
// Turning the disc of taps for each pixel would need fewer, but leaves a visible grain.
const float SunWidth = 0.011;   // its radius at a distance of 1
const int SunTaps = 12;
const int EdgeTaps = 40;   // in addition, where an edge is wide
const float WidestEdge = 8;   // its radius in texels; taps that are further apart show as one edge each

// One of `count` taps that fill a disc with radius 1.
vec2 discTap(int i, int count) {
    float angle = 2.39996 * i;
    return sqrt((i + 0.5) / count) * vec2(cos(angle), sin(angle));
}

float sumSunTaps(vec3 coord, vec2 slope, float radius, int count) {
    float sum = 0;
    for (int i = 0; i < count; i++) {
        vec2 offset = radius * discTap(i, count);
        sum += texture(_MainShadowMap, vec3(coord.xy + offset, min(coord.z + min(dot(slope, offset), 0), 1)));
    }
    return sum;
}

float readSunShadow(vec3 coord, vec3 normal) {
    vec4 map = _ShadowParams[0];
    float depth = map.w;
    // The surface itself gets nearer to the light on one side of the disc, and must not shadow itself there.
    vec3 inMap = mat3(_ToShadowMap[0]) * normal;
    vec2 slope = clamp(-inMap.xy / (depth * depth * min(inMap.z, -1e-5)), -8 / depth, 8 / depth);

    float search = 0.5 * SunWidth * depth * coord.z, distance = 0, casters = 0;
    for (int i = 0; i < SunTaps; i++) {
        vec2 offset = search * discTap(i, SunTaps);
        float nearer = coord.z + dot(slope, offset) - textureLod(_MainShadowDepths, coord.xy + offset, 0).r;
        distance += max(nearer, 0);
        casters += step(0, nearer);
    }
    float radius = min(map.z, 1) * clamp(SunWidth * depth * distance / max(casters, 1), 2 * map.y, WidestEdge * map.y);
#ifdef LOOKS
    // In a drawing, shadows have simple shapes, and single fingers cast none.
    radius = mix(radius, WidestEdge * map.y, look(BASE, vec4(0)).a);
#endif
    float sum = sumSunTaps(coord, slope, radius, SunTaps);
    // A loop without iterations costs a software renderer nothing, unlike a branch.
    int more = radius > 3 * map.y && sum > 0.01 && sum < SunTaps - 0.01 ? EdgeTaps : 0;
    return (sum + sumSunTaps(coord, slope, radius, more)) / (SunTaps + more);
}
#endif

// The position is offset along the normal to avoid shadow acne.
vec3 toMainMap(vec3 position, vec3 normal, float texel) {
    return (_ToShadowMap[0] * vec4(position + normal * (0.75 * texel), 1)).xyz;
}

vec3 toMainMap(vec3 position, vec3 normal) { return toMainMap(position, normal, _ShadowParams[0].x); }

vec3 toFarMap(vec3 position, vec3 normal) {
    return toMainMap(position, normal, _FarShadowParams.x) * _FarMapScale.xyz + _FarMapOffset.xyz;
}

// Returns 1 if fully lit or outside the map. `coord` is toMainMap(position, normal), and `far` is toFarMap(position, normal).
float mainShadow(vec3 normal, vec3 coord, vec3 far, float strength) {
#if defined SOFT && defined FRAGMENT
    float lit = readSunShadow(coord, normal), reach = WidestEdge + 1.5;   // of the filter, in texels
#else
    float lit = readShadow(_MainShadowMap, coord, 0), reach = 1.5;
#endif
#ifdef FAR
    // The near map contains all casters, so the far map is only used outside it, and where the filter reaches the lit texels at its border.
    vec2 offCenter = abs(coord.xy - 0.5);
    float isOutside = step(0.5 - reach * _ShadowParams[0].y, max(offCenter.x, offCenter.y));
    lit = min(lit, mix(1, readShadow(_FarShadowMap, far, _FarShadowParams.y), isOutside));
#endif
    return 1 - strength * (1 - lit);
}

float mainShadow(vec3 position, vec3 normal, vec3 coord) {
    return mainShadow(normal, coord, toFarMap(position, normal), _LightCone[0].w);
}

#ifdef LAMPSHADOWS
float lampShadow(int map, vec3 coord) {
    vec2 spacing = _ShadowParams[map].y * _ShadowParams[map].z * vec2(2.0 / 3, 1);   // the map's aspect ratio is 3:2
    float sum = 0;
    for (int i = 0; i < Taps * Taps; i++)
        sum += texture(_LampShadowMaps, vec4(coord.xy + spacing * vec2(i % Taps - Taps / 2, i / Taps - Taps / 2),
            _ShadowLayer[map].x, min(coord.z, 1)));
    return sum / (Taps * Taps);
}
#endif

#ifdef COOKIES
// Samples a cookie, which is tiled for a directional light and stretched over the cone of a spot light.
vec3 cookie(int light, vec3 from, float center) {
    vec3 direction = _LightDirection[light].xyz;
    vec3 side = normalize(cross(vec3(0, 1, 0), direction) + vec3(1e-5, 0, 0));
    vec3 up = cross(direction, side);
    return toLinear(texture(_Cookies, vec3(vec2(-dot(from, side), dot(from, up)) / _LightColor[light].w + center, light)).rgb);
}
#endif

// How far a position is moved toward a light before it looks for its shadow. Light scatters past the edge of the dark side of skin, which
// must not shadow itself there.
vec3 pastDarkEdge(Surface s, vec3 toLight) {
    const float Depth = 0.003;
    return s.style == SKIN ? toLight * (Depth * (1 - smoothstep(0.0, 0.3, dot(s.normal, toLight)))) : vec3(0);
}

LightSample mainLight(Surface s) {
#ifdef CHARACTER
    vec3 coord = s.inShadowMap;
#else
    vec3 coord = toMainMap(s.position, s.normal);
#endif
    coord += mat3(_ToShadowMap[0]) * pastDarkEdge(s, _LightDirection[0].xyz);
#ifdef LOOKS
    // Forms smaller than 8 cm cast no shadow. Those of single locks would be specks, and those of hands stripes on cheeks.
    float onFace = min(2 * s.onBall, 1) * smoothstep(0.1, -0.2, heightOnHead(s.position));
    float ignored = s.style == HAIR ? 0.25 : 0.08 + 0.32 * (s.style == LIT ? 1 : max(onFace, s.onNeck));
    coord += mat3(_ToShadowMap[0]) * (_LightDirection[0].xyz * (ignored * s.drawn) + outOfHead(s.position) * s.onBall);
#endif
    LightSample incoming = LightSample(_LightDirection[0].xyz, _LightColor[0].rgb, mainShadow(s.position, s.normal, coord),
        min(1 - _LightCone[0].w, 0.3));
#ifdef LOOKS
    // A drawn shadow has a clean edge. Where the sun is behind a character, which would only get splinters of its light, another light
    // takes its place.
    incoming.lit = mix(incoming.lit, mix(1, smoothstep(0.35, 0.65, incoming.lit), smoothstep(0.3, 0.7, _DrawnKey.w)), s.drawn);
    vec3 key = s.style == HAIR ? s.normal : _DrawnKey.xyz;   // Hair.glsl has its shade.
    incoming.direction = normalize(mix(incoming.direction, key, s.drawn));
    incoming.light *= mix(1, mix(0.35, 1, _DrawnKey.w), s.drawn);
    incoming.lit *= 1 - s.onNeck * shadowOfHead(s.position, incoming.direction);
#endif
#ifdef COOKIES
    if (_LightColor[0].w > 0) incoming.light *= cookie(0, s.position, 0);
#endif
    return incoming;
}

#ifdef LAMPS
float attenuation(float metres, float inverseRange) {
    float part = metres * inverseRange;
    part = max(1 - part * part * part * part, 0);
    return part * part / max(metres * metres, 0.01);
}

LightSample coneLight(int i, Surface s) {
    float spot = step(1e-9, _LightPosition[i].w);
    vec3 toLight = _LightPosition[i].xyz - s.position;
    float metres = mix(1, length(toLight), spot);
    vec3 axis = _LightDirection[i].xyz, direction = mix(axis, toLight / max(metres, 1e-4), spot);
    float cosAngle = dot(direction, axis), cone = clamp(cosAngle * _LightCone[i].x + _LightCone[i].y, 0, 1);
    float falloff = mix(1, attenuation(metres, _LightPosition[i].w) * cone * cone, spot);
    LightSample incoming = LightSample(direction, _LightColor[i].rgb * falloff, 1, 0);
#ifdef LAMPSHADOWS
    if (_LightCone[i].w > 0) {
        int map = int(_LightCone[i].z);
        vec3 position = s.position + s.normal * (1.5 * _ShadowParams[map].x * metres) + pastDarkEdge(s, direction);
        vec4 coord = _ToShadowMap[map] * vec4(position, 1);
        incoming.lit = 1 - _LightCone[i].w * (1 - lampShadow(map, coord.xyz / max(coord.w, 1e-3)));
    }
#endif
#ifdef COOKIES
    if (_LightColor[i].w > 0) incoming.light *= cookie(i, mix(s.position, -direction / max(cosAngle, 1e-3), spot), 0.5 * spot);
#endif
    return incoming;
}

// The shadow map holds six cube faces in three columns and two rows.
LightSample pointLight(int i, Surface s) {
    vec3 toLight = _LightPosition[i].xyz - s.position;
    float metres = length(toLight);
    LightSample incoming = LightSample(toLight / max(metres, 1e-4), _LightColor[i].rgb * attenuation(metres, _LightPosition[i].w), 1, 0);
#ifdef LAMPSHADOWS
    if (_LightCone[i].w > 0) {
        int map = int(_LightCone[i].z);
        vec3 d = s.normal * (1.5 * _ShadowParams[map].x * metres) + pastDarkEdge(s, incoming.direction) - toLight, a = abs(d);
        float majorAxis = max(a.x, max(a.y, a.z)), near = _ShadowLayer[map].y, far = 1 / _LightPosition[i].w;
        int axis = a.x == majorAxis ? 0 : a.y == majorAxis ? 1 : 2;
        vec2 faceUv = (axis == 0 ? d.yz : axis == 1 ? d.zx : d.xy) / (majorAxis * _ShadowLayer[map].z) * 0.5 + 0.5;
        float z = 0.5 + 0.5 * ((far + near) - 2 * far * near / majorAxis) / (far - near);
        vec2 cell = vec2(axis, d[axis] < 0 ? 1 : 0);
        incoming.lit = 1 - _LightCone[i].w * (1 - lampShadow(map, vec3((cell + faceUv) / vec2(3, 2), z)));
    }
#endif
    return incoming;
}

#endif

// The diffuse term.
vec3 diffuse(Surface s, LightSample incoming) {
    float facing = dot(s.normal, incoming.direction);
    if (s.style == TOON) return vec3(smoothstep(0.0, 0.06, facing * smoothstep(0.35, 0.65, incoming.lit)));
    if (s.style == SKIN) {
        // Scattering carries light past the edge of the shadow. Red travels furthest, so the last of it is a little warmer; a separate
        // width for each colour would leave pure red there, like a scald.
        float soft = max((facing + 0.22) / 1.22, 0);
        soft *= soft;
#ifdef LOOKS
        // The dark side has the tone of a cast shadow, or their overlap would look like dirt.
        soft = mix(soft * incoming.lit, mix(incoming.least, 1, drawnTone(s, incoming)), s.drawn);
#else
        soft *= incoming.lit;
#endif
        return soft * mix(vec3(1.3, 0.83, 0.7), vec3(1), min(1.6 * soft, 1));
    }
    // Light goes on through hair where it turns away.
    float soft = s.style == HAIR ? max((facing + 0.25) / 1.25, 0) : max(facing, 0);
#ifdef LOOKS
    soft = mix(soft * incoming.lit, 0.8 * mix(incoming.least, 1, drawnTone(s, incoming)), s.drawn);
#else
    soft *= incoming.lit;
#endif
    return vec3(soft);
}

// The strength of a highlight. The parameters are the cosines between the normal and the light, the normal and the eye, and the light and
// the eye.
float highlight(float smoothness, float toLight, float toEye, float between) {
    // The vector halfway between the light and the eye, h, has not been normalized: that would take a square root and two divisions.
    float h2 = max(2 + 2 * between, 1e-4), nh = max(toLight + toEye, 0);
    float rough = 1 - smoothness, r2 = max(rough * rough * rough * rough, 0.0004);
    float d = nh * nh * (r2 - 1) + h2;
    return min(r2 * h2 * h2 / (d * d * max(0.1, 0.25 * h2) * (4 * rough * rough + 2)), 30) * min(1, 2 * smoothness) * max(toLight, 0);
}

// Strands mirror a light as two soft bands across the hair. The second lies nearer to the tips, and has gone through the strands.
vec3 bandsOnHair(Surface s, vec3 toLight, vec3 toEye) {
    vec3 between = normalize(toLight + toEye + 1e-3 * s.normal);
    vec2 fromBand = dot(s.strand.xyz, between) + vec2(-0.05, 0.25), narrow = exp2(vec2(4.6, 3) + 5 * s.smoothness);
    vec2 bands = exp(-narrow * fromBand * fromBand) * (s.smoothness * s.strand.w);
    return 0.7 * bands.x + s.color * (56 * bands.x + 40 * bands.y);
}

vec3 directLight(Surface s, LightSample incoming, vec3 toEye, vec3 reflectance) {
    float facing = dot(s.normal, incoming.direction);
    vec3 gloss;
    if (s.style == HAIR) gloss = bandsOnHair(s, incoming.direction, toEye) * clamp(2 * facing + 0.3, 0, 1);
    else gloss = vec3(highlight(s.smoothness, facing, dot(s.normal, toEye), dot(incoming.direction, toEye)));
    return incoming.light * (s.color * (1 - s.metallic) * diffuse(s, incoming) + reflectance * gloss * incoming.lit);
}

#ifdef LAMPS
// Hair, cloth and skin scatter the light of a lamp behind them toward the eye, which draws a bright edge around a character.
vec3 rimLight(Surface s, LightSample incoming, vec3 toEye, float behind) {
    float edge = 1 - max(dot(s.normal, toEye), 0);
    return incoming.light * (0.5 + 0.5 * s.color) * (incoming.lit * behind
        * smoothstep(0.55, 0.85, edge) * smoothstep(-0.2, 0.1, dot(s.normal, incoming.direction)));
}

vec3 lampLight(Surface s, LightSample incoming, vec3 toEye, vec3 reflectance, int i) {
    vec3 rim = vec3(0);
    if (isCharacter()) {
        float behind = max(-dot(incoming.direction, toEye), 0);
        // Scattering and weak shadows let light through. That of a lamp behind the head would glow in its nostrils and between its lips.
        incoming.light *= mix(1, min(2 - 2 * (1 - incoming.lit) / max(_LightCone[i].w, 1e-3), 1), min(8 * behind, 1));
        rim = rimLight(s, incoming, toEye, _LightDirection[i].w * behind);
#ifdef LOOKS
        if (s.style == SKIN) incoming.lit *= mix(1, drawnLampEdge(s.normal, incoming.direction), s.onBall);
#endif
    }
    return directLight(s, incoming, toEye, reflectance) + rim;
}

// The light of everything but the main light.
vec3 lampLight(Surface s, vec3 toEye, vec3 reflectance) {
    vec3 sum = vec3(0);
    // Two loops, because a software renderer would execute both sides of a branch.
    for (int i = 1; i < int(_LightCount.x); i++)
        sum += lampLight(s, coneLight(i, s), toEye, reflectance, i);
    for (int i = int(_LightCount.x); i < int(_LightCount.y); i++)
        sum += lampLight(s, pointLight(i, s), toEye, reflectance, i);
    return sum * look(OTHERLIGHTS, vec4(1)).rgb;
}
#endif

float largest(vec3 v) { return max(v.r, max(v.g, v.b)); }

#ifdef LOOKS
const float BrightestDrawn = 1.1;   // the light on a drawn surface, as a part of its colour
#endif

// Bright skin and cloth get paler and keep their form, as on film. Otherwise they would burn out to one flat colour.
vec3 paled(vec3 light) {
    const float Knee = 0.7, Room = 0.45;
    float peak = largest(light);
    vec4 over = max(vec4(light, peak) - Knee, 0), soft = min(vec4(light, peak), Knee) + Room * over / (over + Room);
    return mix(light * (soft.w / max(peak, 1e-4)), soft.rgb, 0.4);
}

// Returns the linear colour that the surface reflects toward the camera.
vec3 lightSurface(Surface s) {
    s.color *= look(BASE, vec4(1)).rgb;
    s.drawn = 0;
#ifdef LOOKS
    if (s.style != TOON) s.drawn = look(BASE, vec4(0)).a;
    s.smoothness *= 1 - s.drawn;
    float drawnOpenness = s.style == LIT ? 1 : mix(0.8, 1, smoothstep(0, 0.4, s.openness));
    s.openness = mix(s.openness, drawnOpenness, s.drawn);
    vec3 form = s.normal;
    s.onBall = drawnBall(s.position, s.drawn, s.style);
    s.normal = drawnNormal(s.position, s.normal, s.onBall);
    s.onNeck = drawnNeck(s.position, s.drawn, s.style, s.onBall);
    s.onLimb = s.style == SKIN && _Skull[1] != vec3(0) ? 1 - step(0.01, s.onBall + s.onNeck) : 0;
    vec3 fromAxis = fromAxisOfHead(s.position);
    s.normal = normalize(mix(s.normal, fromAxis / max(length(fromAxis), 1e-3), 0.9 * s.onNeck));
#endif
    vec3 toEye = -viewDirection(s.position);
    vec3 reflectance = mix(vec3(0.04), s.color, s.metallic), gloss = reflectance * look(GLOSS, vec4(1)).rgb;
    LightSample sun = mainLight(s);
#ifdef LOOKS
    sun.lit *= 1 - s.drawn * s.inFold;
#endif
    vec3 ambient = max(ambientLight(s, sun) * look(INDIRECT, vec4(1)).rgb, look(INDIRECTMIN, vec4(0)).rgb);
    vec3 sum = ambient * s.color * (1 - s.metallic);
    // A faint sheen, without which dark cloth has no tones to show its form.
    float sheen = s.style == LIT && isCharacter() ? 0.007 * s.openness * (1 - s.drawn) : 0;
    sum += ambientKey(s.normal) * look(INDIRECT, vec4(1)).rgb * sheen;
    // The light of the sky lies around a head like a soft ring.
    if (s.style == HAIR) sum += 1.8 * ambient * gloss * bandsOnHair(s, normalize(vec3(0, 1, 0) + 0.6 * toEye), toEye);
    sun.light *= look(MAINLIGHT, vec4(1)).rgb * (s.style == TOON ? 1 : 0.6 + 0.4 * s.openness);
#ifdef LOOKS
    float shade = 1 - sun.lit * smoothstep(-0.1, 0.25, dot(s.normal, sun.direction)), strength = look(SHADOWTINT, vec4(1)).a;
    sun.lit = mix(1, sun.lit, min(strength, 1));
    if (s.style == SKIN) sun.lit *= 1 - s.drawn * underside(s.position, form, sun.direction);
#endif
    sum += directLight(s, sun, toEye, gloss);
#ifdef LAMPS
#ifdef LOOKS
    s.normal = lampNormal(s, form);
    if (s.style == SKIN) s.position += outOfHead(s.position) * s.onBall;
#endif
    sum += lampLight(s, toEye, gloss);
#endif

#ifdef LOOKS
    // Drawn eyes, which have no skull, keep their hue in coloured light.
    const vec3 Luminance = vec3(0.2, 0.7, 0.1);
    float isEye = s.style == SKIN && _Skull[1] == vec3(0) ? s.drawn : 0;
    sum = mix(sum, s.color * (dot(sum, Luminance) / max(dot(s.color, Luminance), 1e-3)), isEye);

    // A drawing keeps its colours where a lamp is near, instead of burning out.
    float received = largest(sum) / max(largest(s.color), 1e-3), excess = max(received - BrightestDrawn, 0);
    sum *= mix(1, (min(received, BrightestDrawn) + 0.3 * excess / (1 + excess)) / max(received, 1e-3), s.drawn);
#endif

    float edge = 1 - clamp(dot(s.normal, toEye), 0, 1), edge2 = edge * edge, rimWidth = look(RIM, vec4(1)).a;
    vec3 rim = look(RIM, vec4(1)).rgb;
    if (s.style == TOON)
        sum += s.color * smoothstep(1 - 0.45 * rimWidth, 1.1 - 0.45 * rimWidth,
                edge * max(0, 0.5 + 0.5 * dot(s.normal, _LightDirection[0].xyz)))
            * 0.35 * (_LightColor[0].rgb + _SkyLight[0].rgb) * rim;
    else {
#ifdef LOOKS
        edge2 = pow(edge, 2 / max(rimWidth, 0.01));
#endif
        // Skin, hair and eyes mirror less at their edges than other things, or lips, necks, locks and irises get grey rims.
        float atEdge = s.style == SKIN || s.style == HAIR ? min(s.smoothness * s.smoothness * s.smoothness, 0.15) : s.smoothness;
        vec3 fresnel = (gloss + (max(vec3(atEdge), reflectance) - reflectance) * edge2 * edge2 * rim)
            * mix(min(1, 2 * s.smoothness), 1, s.metallic);
        sum += reflection(reflect(-toEye, s.normal), s.smoothness) * fresnel * s.openness;
    }
    if (s.style == SKIN && _Skull[1] != vec3(0) || s.style == LIT && isCharacter()) sum = mix(paled(sum), sum, s.drawn);
#ifdef LOOKS
    // A strength above 1 also darkens the ambient light.
    sum *= mix(vec3(1), look(SHADOWTINT, vec4(1)).rgb, shade) * (1 - 0.6 * max(strength - 1, 0) * shade);
    vec4 blend = look(MIX, vec4(0));
    sum = mix(sum * look(MULTIPLY, vec4(1)).rgb, blend.rgb, blend.a);
#endif
    return sum;
}
