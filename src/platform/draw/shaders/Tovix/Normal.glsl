// The direction of the surface as the camera sees it, as a colour; z runs toward the viewer.
#pragma draw opaque

#ifdef VERTEX
out vec3 facing;
void main() {
    facing = mat3(_View) * worldNormal();
    gl_Position = clipPosition();
}
#endif

#ifdef FRAGMENT
in vec3 facing;
void main() {
    vec3 n = normalize(gl_FrontFacing ? facing : -facing) * vec3(1, 1, -1);
    emit(vec4((vec3(127) + n * vec3(127, 127, 128)) / 255, 1));
}
#endif
