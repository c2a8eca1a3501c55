#pragma draw opaque _ZWrite=0 _CullMode=0
// Draws an equirectangular sRGB image, centred on +Z, behind everything in the scene.
uniform sampler2D _MainTex;
uniform sampler2D _Horizon;   // a sharper image of some elevations; see HorizonBand.cs
uniform vec4 _HorizonRange;   // its lowest and highest elevation in degrees; zero without one
uniform float _Exposure = 1;
uniform float _Rotation;   // degrees about Y

#ifdef VERTEX
out vec3 direction;

void main() {
    vec2 corner = uv * 2 - 1;
    // An orthographic camera would see a single point of the sky, so it uses a 60 degree field of view instead.
    vec2 halfExtent = _EyePosition.w > 0.5
        ? vec2(_Size.x * _Size.w, 1) * tan(radians(30.0))
        : 1 / vec2(_Projection[0][0], _Projection[1][1]);
    direction = transpose(mat3(_View)) * vec3(corner * halfExtent, 1);
    gl_Position = vec4(corner, 1, 1);
}
#endif

#ifdef FRAGMENT
in vec3 direction;

#ifdef DRAFT
vec3 sampleSky(vec2 texCoord) {
    float halfTexel = 0.5 / textureSize(_MainTex, 0).y;
    return texture(_MainTex, vec2(texCoord.x, clamp(texCoord.y, halfTexel, 1 - halfTexel))).rgb;
}
#else
// One texel covers many screen pixels, where bilinear filtering shows diamond patterns. This cubic B-spline filter weights sixteen
// texels with four bilinear samples.
vec3 sampleSky(vec2 texCoord) {
    vec2 size = vec2(textureSize(_MainTex, 0)), texel = texCoord * size - 0.5, first = floor(texel), f = texel - first, g = 1 - f;
    vec2 before = g * g * g / 6, here = 2.0 / 3 - f * f * (1 - f / 2), after = f * f * f / 6;
    vec2 low = before + here, high = 1 - low;
    vec4 taps = vec4(first - 0.5 + here / low, first + 1.5 + after / high) / size.xyxy;
    taps.yw = clamp(taps.yw, 0.5 / size.y, 1 - 0.5 / size.y);   // wrap horizontally, clamp vertically
    return mix(mix(texture(_MainTex, taps.zw).rgb, texture(_MainTex, taps.xw).rgb, low.x),
               mix(texture(_MainTex, taps.zy).rgb, texture(_MainTex, taps.xy).rgb, low.x), low.y);
}
#endif

vec3 withHorizon(vec3 color, vec2 texCoord) {
    float elevation = (texCoord.y - 0.5) * 180, above = elevation - _HorizonRange.x, below = _HorizonRange.y - elevation;
    vec4 sharp = texture(_Horizon, vec2(texCoord.x, above / max(above + below, 1)));
    return mix(color, sharp.rgb / max(sharp.a, 0.01), smoothstep(0.1, 1, min(above / 2, below)) * float(sharp.a > 0));
}

void main() {
    const float Pi = 3.14159265;
    vec3 d = normalize(direction);
    vec2 texCoord = vec2(atan(d.x, d.z) / (2 * Pi) - _Rotation / 360, asin(clamp(d.y, -1, 1)) / Pi) + 0.5;
    emitLight(vec4(toLinear(withHorizon(sampleSky(texCoord), texCoord)) * _Exposure, 1));
}
#endif
