#include "Shader/Painting/page"
#include "Shader/Painting/modes"
uniform float opacity, opacity2, opacity3;   // of the layers
uniform vec4 bgColor;
// The constants blendMode, blendMode2 and blendMode3 are defined when the file is loaded. A negative mode leaves its layer out.

vec4 over(vec4 source, vec4 backdrop, int mode) {
    float a = source.a, b = backdrop.a, alpha = a + b * (1 - a);
    vec3 both = blended(mode, clamp(backdrop.rgb, 0, 1), clamp(source.rgb, 0, 1));
    vec3 color = a * (1 - b) * source.rgb + a * b * both + (1 - a) * b * backdrop.rgb;
    return alpha > 0 ? vec4(color / alpha, alpha) : vec4(0);
}

vec4 layer(vec4 source, vec4 backdrop, float coverage, float opacity, int mode) {
    return over(vec4(source.rgb, source.a * clamp(opacity, 0, 1) * coverage), backdrop, mode);
}

vec4 layer(vec4 source, vec4 backdrop, float coverage) { return layer(source, backdrop, coverage, opacity, blendMode); }

vec4 cameraInPanel() { return bilinear(src, panelUv() * textureSize(src, 0)); }

#pragma kernel Blend
void Blend() {
    float share = coverage();
    vec4 color = layer(fetch(src, pixel()), here(dst), share);
    if (blendMode2 >= 0) color = layer(fetch(src2, pixel()), color, share, opacity2, blendMode2);
    if (blendMode3 >= 0) color = layer(fetch(src3, pixel()), color, share, opacity3, blendMode3);
    put(color);
}

#pragma kernel BlendColor
void BlendColor() { put(layer(bgColor, here(dst), coverage())); }

#pragma kernel BlendRT2
void BlendRT2() { put(layer(placed(src), here(dst), coverage())); }

#pragma kernel BlendRT
void BlendRT() {
    vec4 color = layer(placed(src), here(dst), coverage());
    if (blendMode2 >= 0) color = over(here(src2), color, blendMode2);
    if (blendMode3 >= 0) color = over(here(src3), color, blendMode3);
    put(color);
}

#pragma kernel BlendFocusRT
void BlendFocusRT() {
    vec4 color = layer(cameraInPanel(), inPanel(dst), inPanel(mask).r);
    if (blendMode2 >= 0) color = over(inPanel(src2), color, blendMode2);
    if (blendMode3 >= 0) color = over(inPanel(src3), color, blendMode3);
    put(color);
}

#pragma kernel BlendTopFocus
void BlendTopFocus() { put(layer(inPanel(src), here(dst), 1)); }
