#pragma draw opaque _ZWrite=0 _CullMode=0
// An equirectangular picture of display values, its middle at +Z, behind everything that stands in the scene.
uniform sampler2D _MainTex;
uniform float _Exposure = 1;
uniform float _Rotation;   // degrees, as a turn about Y

#ifdef VERTEX
out vec3 way;

void main() {
    vec2 corner = uv * 2 - 1;
    // An orthographic camera would see one point of the sky: it gets the view of a lens of 60 degrees.
    vec2 reach = _EyePosition.w > 0.5 ? vec2(_Size.x * _Size.w, 1) * tan(radians(30.0)) : 1 / vec2(_Projection[0][0], _Projection[1][1]);
    way = transpose(mat3(_View)) * vec3(corner * reach, 1);
    gl_Position = vec4(corner, 1, 1);
}
#endif

#ifdef FRAGMENT
in vec3 way;

// A pixel of the picture covers many on the screen, where linear steps would show as diamonds: this reads through a cubic
// B-spline, four linear reads that lie so that they weigh sixteen pixels.
vec3 spline(vec2 at) {
    vec2 size = vec2(textureSize(_MainTex, 0)), place = at * size - 0.5, first = floor(place), f = place - first, g = 1 - f;
    vec2 before = g * g * g / 6, here = 2.0 / 3 - f * f * (1 - f / 2), after = f * f * f / 6;
    vec2 low = before + here, high = 1 - low;
    vec4 reads = vec4(first - 0.5 + here / low, first + 1.5 + after / high) / size.xyxy;
    reads.yw = clamp(reads.yw, 0.5 / size.y, 1 - 0.5 / size.y);   // wraps across, ends upward
    return mix(mix(texture(_MainTex, reads.zw).rgb, texture(_MainTex, reads.xw).rgb, low.x),
               mix(texture(_MainTex, reads.zy).rgb, texture(_MainTex, reads.xy).rgb, low.x), low.y);
}

void main() {
    const float Pi = 3.14159265;
    vec3 d = normalize(way);
    vec2 at = vec2(atan(d.x, d.z) / (2 * Pi) - _Rotation / 360, asin(clamp(d.y, -1, 1)) / Pi) + 0.5;
    emitLight(vec4(toLinear(spline(at)) * _Exposure, 1));
}
#endif
