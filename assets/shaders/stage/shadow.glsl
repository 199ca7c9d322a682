// What the sun sees: only how far away it is.

#ifdef VERTEX
layout(location = 0) in vec3 aPosition;
layout(location = 5) in vec4 aRow0;
layout(location = 6) in vec4 aRow1;
layout(location = 7) in vec4 aRow2;
uniform mat4 uToClip;

void main() {
    vec4 local = vec4(aPosition, 1.0);
    gl_Position = uToClip * vec4(dot(aRow0, local), dot(aRow1, local), dot(aRow2, local), 1.0);
    // What stands between the sun and the picture counts, however far.
    gl_Position.z = max(gl_Position.z, -1.0);
}
#endif

#ifdef FRAGMENT
void main() {}
#endif
