// The blend functions: b is the backdrop, s the source.
float luminosity(vec3 c) { return dot(c, vec3(0.3, 0.59, 0.11)); }
float lowest(vec3 c) { return min(c.r, min(c.g, c.b)); }
float highest(vec3 c) { return max(c.r, max(c.g, c.b)); }
float saturation(vec3 c) { return highest(c) - lowest(c); }
vec3 withSaturation(vec3 c, float wanted) { return (c - lowest(c)) * wanted / max(saturation(c), 1e-6); }

// Channels that leave the range are pulled towards grey, which keeps the luminosity.
vec3 withLuminosity(vec3 c, float wanted) {
    c += wanted - luminosity(c);
    float low = lowest(c), high = highest(c);
    if (low < 0) c = wanted + (c - wanted) * wanted / max(wanted - low, 1e-6);
    if (high > 1) c = wanted + (c - wanted) * (1 - wanted) / max(high - wanted, 1e-6);
    return c;
}

vec3 divide(vec3 a, vec3 by) { return min(a / max(by, 1e-6), 1); }
vec3 colorBurn(vec3 b, vec3 s) { return 1 - divide(1 - b, s); }
vec3 colorDodge(vec3 b, vec3 s) { return divide(b, 1 - s); }
vec3 screen(vec3 b, vec3 s) { return b + s - b * s; }
vec3 byHalf(vec3 s, vec3 dark, vec3 light) { return mix(dark, light, greaterThan(s, vec3(0.5))); }
vec3 hardLight(vec3 b, vec3 s) { return byHalf(s, b * 2 * s, screen(b, 2 * s - 1)); }

vec3 softLight(vec3 b, vec3 s) {
    vec3 lifted = mix(sqrt(b), ((16 * b - 12) * b + 4) * b, lessThanEqual(b, vec3(0.25)));
    return b + (2 * s - 1) * byHalf(s, b * (1 - b), lifted - b);
}

// Hosts store these numbers. Any other blends as normal.
vec3 blended(int mode, vec3 b, vec3 s) {
    if (mode == 1) return min(b, s);                                                        // darken
    if (mode == 2) return b * s;                                                            // multiply
    if (mode == 3) return colorBurn(b, s);
    if (mode == 4) return max(b + s - 1, 0);                                                // linear burn
    if (mode == 5) return luminosity(s) < luminosity(b) ? s : b;                            // darker colour
    if (mode == 6) return max(b, s);                                                        // lighten
    if (mode == 7) return screen(b, s);
    if (mode == 8) return colorDodge(b, s);
    if (mode == 9) return min(b + s, 1);                                                    // linear dodge
    if (mode == 10) return luminosity(s) > luminosity(b) ? s : b;                           // lighter colour
    if (mode == 11) return hardLight(s, b);                                                 // overlay
    if (mode == 12) return softLight(b, s);
    if (mode == 13) return hardLight(b, s);
    if (mode == 14) return byHalf(s, colorBurn(b, 2 * s), colorDodge(b, 2 * s - 1));        // vivid light
    if (mode == 15) return clamp(b + 2 * s - 1, 0, 1);                                      // linear light
    if (mode == 16) return byHalf(s, min(b, 2 * s), max(b, 2 * s - 1));                     // pin light
    if (mode == 17) return step(1 - 0.5 / 255, b + s);                                      // hard mix, safe from rounding
    if (mode == 18) return abs(b - s);                                                      // difference
    if (mode == 19) return b + s - 2 * b * s;                                               // exclusion
    if (mode == 20) return max(b - s, 0);                                                   // subtract
    if (mode == 21) return divide(b, s);
    if (mode == 22) return withLuminosity(withSaturation(s, saturation(b)), luminosity(b)); // hue
    if (mode == 23) return withLuminosity(withSaturation(b, saturation(s)), luminosity(b)); // saturation
    if (mode == 24) return withLuminosity(s, luminosity(b));                                // colour
    if (mode == 25) return withLuminosity(b, luminosity(s));                                // luminosity
    return s;
}
