// How surfaces answer light. Every lit shader fills a Surface and shows what lightSurface makes of it.

struct Surface {
    vec3 color;          // linear
    vec3 position;       // world
    vec3 normal;         // world, length 1
    float smoothness;
    float metallic;
    int style;           // one of the three below
};

const int LIT = 0, TOON = 1, SKIN = 2;

vec3 lightSurface(Surface s) {
    vec3 sun = normalize(vec3(0.4, 0.8, -0.5));
    return s.color * (0.25 + 0.75 * max(dot(s.normal, sun), 0.0));
}
