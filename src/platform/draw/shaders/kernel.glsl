// Prepended to every kernel. It runs once for each pixel of the result.
uniform vec2 _ResultSize;
out vec4 _result;

ivec2 pixel() { return ivec2(gl_FragCoord.xy); }
void put(vec4 color) { _result = color; }
