#pragma draw transparent _ZWrite=0 _CullMode=0
// A vertical gradient from the first colour at the top to the second at the bottom.
uniform vec4 _FirstColor = vec4(1);
uniform vec4 _SecondColor = vec4(0, 0, 0, 1);
uniform float _GradientOffset;   // -1 to 1; positive values favour the first colour

#ifdef VERTEX
out float height;
void main() { height = uv.y; gl_Position = clipPosition(); }
#endif

#ifdef FRAGMENT
in float height;
void main() { emit(mix(_SecondColor, _FirstColor, clamp(height + _GradientOffset, 0, 1))); }
#endif
