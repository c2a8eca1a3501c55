#pragma draw opaque _ZWrite=0 _ZTest=8 _CullMode=0
// Draws an equirectangular sRGB image, centred on +Z, behind everything in the scene. Its mesh is that of SkyDome.cs.
uniform sampler2D _MainTex;
uniform sampler2D _Horizon;   // a sharper image of some elevations; sampled with FADE, and instead of the other one with SHARP
uniform vec4 _HorizonRange;   // its lowest and highest elevation in degrees; zero without one
uniform float _Exposure = 1;
uniform float _Rotation;   // degrees about Y

const vec2 Fade = vec2(2, 1);   // degrees over which the sharper image fades out at its lower and upper edge

#ifdef VERTEX
out vec2 texCoord, inHorizon;

void main() {
    float low = _HorizonRange.x, high = _HorizonRange.y;
    float edges[] = float[](-90, low, low + Fade.x, high - Fade.y, high, 90, 90);
    int section = int(position.y);
    float elevation = mix(edges[section], edges[section + 1], fract(position.y));
    vec3 inView = mat3(_View) * vec3(position.xz * cos(radians(elevation)), sin(radians(elevation))).xzy;
    // An orthographic camera would see a single point of the sky, so it uses a 60 degree field of view instead.
    vec2 focal = _EyePosition.w > 0.5 ? vec2(_Size.y * _Size.z, 1) / tan(radians(30.0)) : vec2(_Projection[0][0], _Projection[1][1]);
    float halfTexel = 0.5 / textureSize(_MainTex, 0).y;
    texCoord = vec2(uv.x - _Rotation / 360, clamp(elevation / 180 + 0.5, halfTexel, 1 - halfTexel));
    inHorizon = vec2(texCoord.x, (elevation - low) / max(high - low, 1));
    gl_Position = vec4(inView.xy * focal, inView.z, inView.z);
}
#endif

#ifdef FRAGMENT
in vec2 texCoord, inHorizon;

#ifdef DRAFT
vec3 sampleSky() { return texture(_MainTex, texCoord).rgb; }
#else
// One texel covers many screen pixels, where bilinear filtering shows diamond patterns. This cubic B-spline filter weights sixteen
// texels with four bilinear samples.
vec3 sampleSky() {
    vec2 size = vec2(textureSize(_MainTex, 0)), texel = texCoord * size - 0.5, first = floor(texel), f = texel - first, g = 1 - f;
    vec2 before = g * g * g / 6, here = 2.0 / 3 - f * f * (1 - f / 2), after = f * f * f / 6;
    vec2 low = before + here, high = 1 - low;
    vec4 taps = vec4(first - 0.5 + here / low, first + 1.5 + after / high) / size.xyxy;
    taps.yw = clamp(taps.yw, 0.5 / size.y, 1 - 0.5 / size.y);   // wrap horizontally, clamp vertically
    return mix(mix(texture(_MainTex, taps.zw).rgb, texture(_MainTex, taps.xw).rgb, low.x),
               mix(texture(_MainTex, taps.zy).rgb, texture(_MainTex, taps.xy).rgb, low.x), low.y);
}
#endif

vec3 skyColor() {
#if defined SHARP || defined FADE
    vec4 sharp = texture(_Horizon, inHorizon);
    vec3 horizon = sharp.rgb / max(sharp.a, 0.01);
#endif
#ifdef SHARP
    return horizon;
#elif defined FADE
    vec2 fromEdge = vec2(inHorizon.y, 1 - inHorizon.y) * (_HorizonRange.y - _HorizonRange.x) / Fade;
    return mix(sampleSky(), horizon, smoothstep(0.1, 1, min(fromEdge.x, fromEdge.y)) * float(sharp.a > 0));
#else
    return sampleSky();
#endif
}

#ifdef UNEXPOSED
void main() { emit(vec4(skyColor(), 1)); }
#else
void main() { emitLight(vec4(toLinear(skyColor()) * _Exposure, 1)); }
#endif
#endif
