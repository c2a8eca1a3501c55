// Shows the view-space normal as a colour, with z pointing toward the viewer.
// "centroid" keeps multisampling from extrapolating normals beyond triangles smaller than a pixel.
#pragma draw opaque

#ifdef VERTEX
centroid out vec3 viewNormal;
void main() {
    viewNormal = mat3(_View) * worldNormal();
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
centroid in vec3 viewNormal;
void main() {
    vec3 n = normalize(gl_FrontFacing ? viewNormal : -viewNormal) * vec3(1, 1, -1);
    emit(vec4((vec3(127) + n * vec3(127, 127, 128)) / 255, 1));
}
#endif
