#pragma draw opaque
// Lit with a metallic map, a normal map and emission. It is a shader of its own, so that plain materials do not pay for them.
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.3;
uniform float _Metallic = 0;
uniform float _METALLICSPECGLOSSMAP = 0;   // 1 uses the map
uniform sampler2D _MetallicGlossMap;   // red: metallic, alpha: smoothness
uniform sampler2D _BumpMap;
uniform float _BumpScale = 1;
uniform float _EMISSION = 0;   // 1 turns emission on
uniform sampler2D _EmissionMap;
uniform vec4 _EmissionColor = vec4(0, 0, 0, 1);
#include "surface"

#ifdef FRAGMENT
// Meshes have no tangents, so the directions in which u and v grow come from screen-space derivatives.
vec3 bumped(vec3 normal) {
    vec3 texel = texture(_BumpMap, texCoord).rgb * 2 - 1;
    vec3 acrossX = cross(dFdy(worldPos), normal);
    vec3 acrossY = cross(normal, dFdx(worldPos));
    vec3 tangent = acrossX * dFdx(texCoord.x) + acrossY * dFdy(texCoord.x);
    vec3 bitangent = acrossX * dFdx(texCoord.y) + acrossY * dFdy(texCoord.y);
    float size = max(length(tangent), length(bitangent)) * sign(dot(acrossX, dFdx(worldPos)));
    // A texture that is not set reads as white, which is no unit vector.
    if (size == 0 || dot(texel, texel) > 2.5) return normal;
    return normalize((tangent * texel.x + bitangent * texel.y) * _BumpScale / size + normal * texel.z);
}

void main() {
    vec4 base = texture(_BaseMap, texCoord) * _BaseColor * tint;
    vec2 finish = mix(vec2(1), texture(_MetallicGlossMap, texCoord).ra, _METALLICSPECGLOSSMAP);
    Surface s = surfaceOf(base.rgb, _Smoothness * finish.y, _Metallic * finish.x, LIT);
    s.normal = bumped(s.normal);
    vec3 emission = toLinear(texture(_EmissionMap, texCoord).rgb * _EmissionColor.rgb) * _EMISSION;
    emitLitPixel(vec4(lightSurface(s) + emission, base.a));
}
#endif
