// The inside of a slightly larger model: what looks out behind the model is its outline.

#ifdef VERTEX
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 5) in vec4 aRow0;
layout(location = 6) in vec4 aRow1;
layout(location = 7) in vec4 aRow2;
uniform mat4 uToClip;
uniform float uWidth;

void main() {
    vec4 local = vec4(aPosition, 1.0);
    vec3 place = vec3(dot(aRow0, local), dot(aRow1, local), dot(aRow2, local));
    vec3 normal = vec3(dot(aRow0.xyz, aNormal), dot(aRow1.xyz, aNormal), dot(aRow2.xyz, aNormal));
    gl_Position = uToClip * vec4(place + normalize(normal) * uWidth, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 uColor;
out vec4 oColor;

void main() {
    oColor = vec4(uColor.rgb, 1.0);
}
#endif
