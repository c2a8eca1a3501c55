uniform vec4 ab, cd;   // the four corners, in page pixels

// Whether a ray from the pixel's centre to the right crosses the edge.
bool crosses(vec2 from, vec2 to) {
    vec2 p = vec2(pixel()) + 0.5;
    return from.y > p.y != to.y > p.y && p.x < mix(from.x, to.x, (p.y - from.y) / (to.y - from.y));
}

// Without corners, everything is inside.
bool inside() {
    if (ab == vec4(0) && cd == vec4(0)) return true;
    return crosses(ab.xy, ab.zw) ^^ crosses(ab.zw, cd.xy) ^^ crosses(cd.xy, cd.zw) ^^ crosses(cd.zw, ab.xy);
}

#pragma kernel Quad
void Quad() { put(vec4(vec3(inside()), 1)); }
