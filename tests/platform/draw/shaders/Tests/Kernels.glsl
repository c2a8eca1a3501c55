uniform sampler2D src;
uniform ivec2 shift;
uniform float factor = 1;
#pragma kernel Move
#pragma kernel Number

void Move() { put(texelFetch(src, pixel() - shift, 0) * factor); }
void Number() { put(vec4(pixel(), _ResultSize)); }
