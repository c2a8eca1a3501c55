// The inverse projections, selected by a MAP_ keyword. The including shader defines lookUp.

uniform mat4 _FaceMatrix;     // its columns are the axes of the face
uniform float _FovRad;        // a quarter of the vertical field of view
uniform float _FovExpansion;  // the tangent of half the face's field of view
uniform vec4 _Rect;           // scale and offset of the map; the image is 2 high at scale 1
uniform float _Samples = 1;

#ifdef VERTEX
out vec2 texCoord;
void main() {
    texCoord = uv;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec2 texCoord;

const float HalfTurn = 3.14159265;

// Returns the colour in a direction of the face's space, with alpha 0 if the face does not see it.
vec4 lookUp(vec3 direction);

// The directions below have w = 1 on the map and w = 0 outside it.
vec4 fisheye(vec2 point, float angle, bool inside) {
    return vec4(point / max(length(point), 1e-9) * sin(angle), cos(angle), inside);
}

vec4 globe(float longitude, float latitude) {
    bool inside = abs(longitude) <= HalfTurn && abs(latitude) <= HalfTurn / 2;
    return vec4(cos(latitude) * sin(longitude), sin(latitude), cos(latitude) * cos(longitude), inside);
}

vec4 unproject(vec2 point) {
    float radius = length(point);
    vec2 angles = point * 2 * _FovRad;
#if defined(MAP_STEREOGRAPHIC)
    return fisheye(point, 2 * atan(radius * tan(_FovRad)), true);
#elif defined(MAP_EQUIDISTANT)
    return fisheye(point, length(angles), length(angles) <= HalfTurn);
#elif defined(MAP_EQUISOLID)
    float sine = radius * sin(_FovRad);
    return fisheye(point, 2 * asin(min(sine, 1)), sine <= 1);
#elif defined(MAP_ORTHOGRAPHIC)
    float sine = radius * sin(min(2 * _FovRad, HalfTurn / 2));   // It cannot show more than a hemisphere.
    return fisheye(point, asin(min(sine, 1)), sine <= 1);
#elif defined(MAP_MILLER)
    return globe(angles.x, 2.5 * atan(exp(0.8 * angles.y)) - 0.625 * HalfTurn);
#elif defined(MAP_CASSINI)
    return globe(angles.y, angles.x).yxzw;   // The geographic projection, lying on its side.
#else
    return globe(angles.x, angles.y);
#endif
}

void main() {
    vec4 sum = vec4(0);
    for (int i = 0; i < int(_Samples); i++) {
        // A Hammersley set, centred in the pixel.
        vec2 offset = vec2(i / _Samples, bitfieldReverse(uint(i)) / 4294967296.0) + 0.5 / _Samples - 0.5;
        vec4 direction = unproject(((texCoord + offset * _Size.zw) * 2 - 1) * _Rect.xy + _Rect.zw);
        vec4 color = lookUp((vec4(direction.xyz, 0) * _FaceMatrix).xyz);
        sum += vec4(color.rgb, 1) * color.a * direction.w;
    }
    if (sum.a == 0) discard;
    result = vec4(sum.rgb / sum.a, 1);
}
#endif
