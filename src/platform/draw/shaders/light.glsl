// How surfaces answer light. Every lit shader fills a Surface and shows what lightSurface makes of it.
// The block is LightBlock.cs, value for value. What is rare stands behind words that LightWords.cs defines while it is needed:
// software renderers run both sides of an if, and a loop's body once more than it is asked for.

const int MaxLights = 16, MaxMaps = 5;

layout(std140, binding = 1) uniform Lights {
    vec4 _SkyLight[9];               // factors of the normal, see skyLight
    vec4 _LightPlace[MaxLights];     // in the world; w: 1 / range, 0 for directional ones
    vec4 _LightWay[MaxLights];       // against the direction in which it shines
    vec4 _LightColor[MaxLights];     // light times intensity; w: how wide the cookie is, 0 for none
    vec4 _LightCone[MaxLights];      // factor and offset of the cosine; which shadow map; its strength, 0 for none
    mat4 _ToShadowMap[MaxMaps];      // from the world to 0..1; the first is the main light's
    vec4 _ShadowLook[MaxMaps];       // metres of a texel (for lamps at one metre), one texel in 0..1, texels between taps
    vec4 _ShadowLayer[MaxMaps];      // layer in the lamps' maps; for points also near and the widening of each side
    vec4 _LightCount;                // directional and spot lights; with the points; levels and strength of the reflections
    vec4 _ReflectionTurn;            // sine, cosine
    vec4 _CharacterLook[10];          // see look
    uvec4 _CharacterLayers;          // x: a bit for each layer
    mat4 _ToFarMap;                  // the main light's map of houses and walls
    vec4 _FarLook;                   // metres of a texel, what lies between taps
};
uniform sampler2DShadow _MainShadowMap, _FarShadowMap;
uniform sampler2DArrayShadow _LampShadowMaps;
uniform sampler2DArray _Cookies;
uniform samplerCube _Reflections;

struct Surface {
    vec3 color;          // linear
    vec3 position;       // world
    vec3 normal;         // world, length 1
    float smoothness;
    float metallic;
    int style;           // one of the three below
};

const int LIT = 0, TOON = 1, SKIN = 2;

struct Ray { vec3 way, light; float lit; };   // toward the source; what would arrive; how much of it no shadow keeps away

bool isCharacter() { return (_CharacterLayers.x >> uint(_Layer) & 1u) != 0u; }

// What a camera's effects change about characters; w of some holds another number.
const int BASE = 0, INDIRECT = 1, INDIRECTLEAST = 2, MAINLIGHT = 3, OTHERLIGHTS = 4, GLOSS = 5, SHADOWTINT = 6, RIM = 7, MULTIPLY = 8, MIX = 9;
#ifdef LOOKS
vec4 look(int which, vec4 usual) { return isCharacter() ? _CharacterLook[which] : usual; }
#else
vec4 look(int which, vec4 usual) { return usual; }
#endif

// What a white surface sends back of the light from all around.
vec3 skyLight(vec3 n) {
    return max(vec3(0), _SkyLight[0].rgb + _SkyLight[1].rgb * n.x + _SkyLight[2].rgb * n.y + _SkyLight[3].rgb * n.z
        + _SkyLight[4].rgb * (n.x * n.y) + _SkyLight[5].rgb * (n.y * n.z) + _SkyLight[6].rgb * (2 * n.z * n.x)
        + _SkyLight[7].rgb * (n.z * n.z - n.x * n.x) + _SkyLight[8].rgb * (3 * n.y * n.y - 1));
}

vec3 reflection(vec3 way, float smoothness) {
    way.xz = vec2(way.x * _ReflectionTurn.y - way.z * _ReflectionTurn.x, way.x * _ReflectionTurn.x + way.z * _ReflectionTurn.y);
    return textureLod(_Reflections, way, (1 - smoothness) * _LightCount.z).rgb * _LightCount.w;
}

#ifdef SOFT
const int Taps = 3;   // a side
#else
const int Taps = 1;
#endif

// Taps a step apart, the middle one at the place itself.
float readShadow(sampler2DShadow map, vec3 at, float gap) {
    float sum = 0;
    for (int i = 0; i < Taps * Taps; i++)
        sum += texture(map, vec3(at.xy + gap * vec2(i % Taps - Taps / 2, i / Taps - Taps / 2), min(at.z, 1)));
    return sum / (Taps * Taps);
}

// 1 in full light, also where the map does not reach. Read some way out along the normal, or surfaces shade themselves in stripes.
float mainShadow(vec3 position, vec3 normal) {
    vec4 look = _ShadowLook[0];
    vec3 at = (_ToShadowMap[0] * vec4(position + normal * (1.5 * look.x), 1)).xyz;
    float lit = readShadow(_MainShadowMap, at, look.y * look.z);
#ifdef FAR
    // The near map knows all that falls into it.
    vec3 far = (_ToFarMap * vec4(position + normal * (1.5 * _FarLook.x), 1)).xyz;
    vec2 aside = abs(at.xy - 0.5);
    lit = mix(lit, readShadow(_FarShadowMap, far, _FarLook.y), step(0.5, max(aside.x, aside.y)));
#endif
    return 1 - _LightCone[0].w * (1 - lit);
}

#ifdef LAMPSHADOWS
float lampShadow(int map, vec3 at) {
    vec2 gap = _ShadowLook[map].y * _ShadowLook[map].z * vec2(2.0 / 3, 1);   // the map is one and a half times as wide as high
    float sum = 0;
    for (int i = 0; i < Taps * Taps; i++)
        sum += texture(_LampShadowMaps, vec4(at.xy + gap * vec2(i % Taps - Taps / 2, i / Taps - Taps / 2), _ShadowLayer[map].x, min(at.z, 1)));
    return sum / (Taps * Taps);
}
#endif

#ifdef COOKIES
// A cookie is a picture across the light's way: repeated by place, or once over the cone.
vec3 cookie(int light, vec3 from, float middle) {
    vec3 way = _LightWay[light].xyz, side = normalize(cross(vec3(0, 1, 0), way) + vec3(1e-5, 0, 0)), up = cross(way, side);
    return toLinear(texture(_Cookies, vec3(vec2(-dot(from, side), dot(from, up)) / _LightColor[light].w + middle, light)).rgb);
}
#endif

Ray mainLight(vec3 position, vec3 normal) {
    Ray ray = Ray(_LightWay[0].xyz, _LightColor[0].rgb, mainShadow(position, normal));
#ifdef COOKIES
    if (_LightColor[0].w > 0) ray.light *= cookie(0, position, 0);
#endif
    return ray;
}

#ifdef LAMPS
float fade(float metres, float perRange) {
    float part = metres * perRange;
    part = max(1 - part * part * part * part, 0);
    return part * part / max(metres * metres, 0.01);
}

Ray coneLight(int i, vec3 position, vec3 normal) {
    float spot = step(1e-9, _LightPlace[i].w);
    vec3 away = _LightPlace[i].xyz - position;
    float metres = mix(1, length(away), spot);
    vec3 axis = _LightWay[i].xyz, way = mix(axis, away / max(metres, 1e-4), spot);
    float along = dot(way, axis), cone = clamp(along * _LightCone[i].x + _LightCone[i].y, 0, 1);
    Ray ray = Ray(way, _LightColor[i].rgb * mix(1, fade(metres, _LightPlace[i].w) * cone * cone, spot), 1);
#ifdef LAMPSHADOWS
    if (_LightCone[i].w > 0) {
        int map = int(_LightCone[i].z);
        vec4 at = _ToShadowMap[map] * vec4(position + normal * (1.5 * _ShadowLook[map].x * metres), 1);
        ray.lit = 1 - _LightCone[i].w * (1 - lampShadow(map, at.xyz / at.w));
    }
#endif
#ifdef COOKIES
    if (_LightColor[i].w > 0) ray.light *= cookie(i, mix(position, -way / max(along, 1e-3), spot), 0.5 * spot);
#endif
    return ray;
}

// Six square views lie in the map, three columns and two rows.
Ray pointLight(int i, vec3 position, vec3 normal) {
    vec3 away = _LightPlace[i].xyz - position;
    float metres = length(away);
    Ray ray = Ray(away / max(metres, 1e-4), _LightColor[i].rgb * fade(metres, _LightPlace[i].w), 1);
#ifdef LAMPSHADOWS
    if (_LightCone[i].w > 0) {
        int map = int(_LightCone[i].z);
        vec3 d = normal * (1.5 * _ShadowLook[map].x * metres) - away, a = abs(d);
        float deep = max(a.x, max(a.y, a.z)), near = _ShadowLayer[map].y, far = 1 / _LightPlace[i].w;
        int axis = a.x == deep ? 0 : a.y == deep ? 1 : 2;
        vec2 across = (axis == 0 ? d.yz : axis == 1 ? d.zx : d.xy) / (deep * _ShadowLayer[map].z) * 0.5 + 0.5;
        float z = 0.5 + 0.5 * ((far + near) - 2 * far * near / deep) / (far - near);
        vec2 cell = vec2(axis, d[axis] < 0 ? 1 : 0);
        ray.lit = 1 - _LightCone[i].w * (1 - lampShadow(map, vec3((cell + across) / vec2(3, 2), z)));
    }
#endif
    return ray;
}

#endif

// How much of a ray the surface sends on in all directions.
vec3 spread(Surface s, Ray ray) {
    float facing = dot(s.normal, ray.way);
    if (s.style == TOON) return vec3(smoothstep(0.0, 0.06, facing * smoothstep(0.35, 0.65, ray.lit)));
    if (s.style == SKIN) {
        // Light goes round the edge of the shadow under the skin, red the furthest.
        vec3 round = vec3(0.30, 0.14, 0.10), soft = max((facing + round) / (1 + round), 0);
        return soft * soft * (3 - 2 * soft) * mix(1, ray.lit, smoothstep(-0.1, 0.25, facing));
    }
    return vec3(max(facing, 0) * ray.lit);
}

vec3 answer(Surface s, Ray ray, vec3 toEye, vec3 mirror) {
    vec3 halfway = normalize(ray.way + toEye);
    float rough = 1 - s.smoothness, r2 = max(rough * rough * rough * rough, 0.0004);
    float nh = max(dot(s.normal, halfway), 0), lh = max(dot(ray.way, halfway), 0);
    float d = nh * nh * (r2 - 1) + 1;
    float gloss = min(r2 / (d * d * max(0.1, lh * lh) * (4 * rough * rough + 2)), 30) * min(1, 2 * s.smoothness);
    return ray.light * (s.color * (1 - s.metallic) * spread(s, ray) + mirror * (gloss * ray.lit * max(dot(s.normal, ray.way), 0)));
}

// The light that a surface sends to the eye.
vec3 lightSurface(Surface s) {
    s.color *= look(BASE, vec4(1)).rgb;
    vec3 toEye = -lookAt(s.position);
    vec3 mirror = mix(vec3(0.04), s.color, s.metallic), gloss = mirror * look(GLOSS, vec4(1)).rgb;
    vec3 around = skyLight(s.style == TOON ? normalize(s.normal + vec3(0, 2, 0)) : s.normal);
    around = max(around * look(INDIRECT, vec4(1)).rgb, look(INDIRECTLEAST, vec4(0)).rgb);
    vec3 sum = around * s.color * (1 - s.metallic);
    Ray sun = mainLight(s.position, s.normal);
    sun.light *= look(MAINLIGHT, vec4(1)).rgb;
#ifdef LOOKS
    float shade = 1 - sun.lit * smoothstep(-0.1, 0.25, dot(s.normal, sun.way)), strength = look(SHADOWTINT, vec4(1)).a;
    sun.lit = mix(1, sun.lit, min(strength, 1));
#endif
    sum += answer(s, sun, toEye, gloss);
#ifdef LAMPS
    for (int i = 1; i < int(_LightCount.x); i++) sum += answer(s, coneLight(i, s.position, s.normal), toEye, gloss) * look(OTHERLIGHTS, vec4(1)).rgb;
    for (int i = int(_LightCount.x); i < int(_LightCount.y); i++) sum += answer(s, pointLight(i, s.position, s.normal), toEye, gloss) * look(OTHERLIGHTS, vec4(1)).rgb;
#endif

    float edge = 1 - max(dot(s.normal, toEye), 0), edge2 = edge * edge, rimWidth = look(RIM, vec4(1)).a;
    vec3 rim = look(RIM, vec4(1)).rgb;
    if (s.style == TOON)
        sum += s.color * smoothstep(1 - 0.45 * rimWidth, 1.1 - 0.45 * rimWidth, edge * max(0, 0.5 + 0.5 * dot(s.normal, _LightWay[0].xyz))) * 0.35 * (_LightColor[0].rgb + _SkyLight[0].rgb) * rim;
    else {
#ifdef LOOKS
        edge2 = pow(edge, 2 / max(rimWidth, 0.01));
#endif
        vec3 share = (gloss + (max(vec3(s.smoothness), mirror) - mirror) * edge2 * edge2 * rim) * mix(min(1, 2 * s.smoothness), 1, s.metallic);
        sum += reflection(reflect(-toEye, s.normal), s.smoothness) * share;
    }
#ifdef LOOKS
    // Over 1 a shadow also takes from the light all around.
    sum *= mix(vec3(1), look(SHADOWTINT, vec4(1)).rgb, shade) * (1 - 0.6 * max(strength - 1, 0) * shade);
    vec4 other = look(MIX, vec4(0));
    sum = mix(sum * look(MULTIPLY, vec4(1)).rgb, other.rgb, other.a);
#endif
    return sum;
}
