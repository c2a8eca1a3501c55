#include "Shader/Painting/page"
#include "Shader/Painting/modes"
uniform float opacity;   // of the source; the constant blendMode is defined when the file is loaded

vec4 over(vec4 source, vec4 backdrop, int mode) {
    float a = source.a, b = backdrop.a, alpha = a + b * (1 - a);
    vec3 both = blended(mode, clamp(backdrop.rgb, 0, 1), clamp(source.rgb, 0, 1));
    vec3 color = a * (1 - b) * source.rgb + a * b * both + (1 - a) * b * backdrop.rgb;
    return alpha > 0 ? vec4(color / alpha, alpha) : vec4(0);
}

vec4 layer(vec4 source, vec4 backdrop, float coverage) {
    return over(vec4(source.rgb, source.a * clamp(opacity, 0, 1) * coverage), backdrop, blendMode);
}

vec4 cameraInPanel() { return bilinear(src, panelUv() * textureSize(src, 0)); }

#pragma kernel Blend
void Blend() { put(layer(fetch(src, pixel()), here(dst), here(mask).r)); }

#pragma kernel BlendRT2
void BlendRT2() { put(layer(placed(src), here(dst), here(mask).r)); }

#pragma kernel BlendRT
void BlendRT() { put(over(here(src2), layer(placed(src), here(dst), here(mask).r), 0)); }

#pragma kernel BlendFocusRT2
void BlendFocusRT2() { put(layer(cameraInPanel(), inPanel(dst), inPanel(mask).r)); }

#pragma kernel BlendFocusRT
void BlendFocusRT() { put(over(inPanel(src2), layer(cameraInPanel(), inPanel(dst), inPanel(mask).r), 0)); }

#pragma kernel BlendTopFocus
void BlendTopFocus() { put(layer(inPanel(src), here(dst), inPanel(mask).r)); }
