// Prepended to every compute kernel. The driver ignores writes outside Result.
layout(local_size_x = 8, local_size_y = 8) in;
layout(rgba16f, binding = 0) writeonly uniform image2D Result;
uniform ivec2 _FirstPixel;

ivec2 pixel() { return _FirstPixel + ivec2(gl_GlobalInvocationID.xy); }
void put(vec4 color) { imageStore(Result, pixel(), color); }
