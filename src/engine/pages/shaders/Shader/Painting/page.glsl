// Inputs that all page kernels share. Colours are display values with straight alpha.
uniform sampler2D src, src2, src3, dst, mask;
uniform vec2 startPos;   // the lower left corner of a placed image or of the panel, in page pixels
uniform vec2 gridSize;   // the size of the panel, in page pixels

// Transparent outside the image.
vec4 fetch(sampler2D image, ivec2 at) {
    bool inside = all(greaterThanEqual(at, ivec2(0))) && all(lessThan(at, textureSize(image, 0)));
    return inside ? texelFetch(image, at, 0) : vec4(0);
}

vec4 here(sampler2D pageSized) { return texelFetch(pageSized, pixel(), 0); }
// No mask is a single white pixel.
float coverage() { return texelFetch(mask, min(pixel(), textureSize(mask, 0) - 1), 0).r; }
vec4 placed(sampler2D image) { return fetch(image, pixel() - ivec2(ceil(startPos))); }

// In focus mode the panel fills Result.
vec2 panelUv() { return (vec2(pixel()) + 0.5) / _ResultSize; }

// Interpolates premultiplied colours; the hardware filter would darken the edges of transparent areas.
vec4 bilinear(sampler2D image, vec2 position) {
    ivec2 first = ivec2(floor(position - 0.5)), last = textureSize(image, 0) - 1;
    vec2 t = fract(position - 0.5);
    vec4 sum = vec4(0);
    for (int y = 0; y < 2; y++)
        for (int x = 0; x < 2; x++) {
            vec4 color = texelFetch(image, clamp(first + ivec2(x, y), ivec2(0), last), 0);
            sum += vec4(color.rgb, 1) * color.a * (x == 0 ? 1 - t.x : t.x) * (y == 0 ? 1 - t.y : t.y);
        }
    return vec4(sum.rgb / max(sum.a, 1e-6), sum.a);
}

// Clamped, so that the surroundings of the panel do not bleed into its edges.
vec4 inPanel(sampler2D pageSized) { return bilinear(pageSized, ceil(startPos) + clamp(panelUv() * gridSize, vec2(0.5), gridSize - 0.5)); }
