// Lines and discs with soft edges; see OverlayPen.cs. All lengths are in units of the width over which an edge fades.
#pragma draw overlay

#ifdef VERTEX
out vec4 tint;
out vec2 place;   // relative to the middle of the line, or to the centre of a disc or ring
out vec2 reach;   // the radius of a ring's middle line, and the distance from that line at which it ends
void main() {
    tint = color;
    place = uv;
    reach = uv2;
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec4 tint;
in vec2 place, reach;
void main() { emit(vec4(tint.rgb, tint.a * clamp(reach.y - abs(length(place) - reach.x), 0, 1))); }
#endif
