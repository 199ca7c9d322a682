// Puts a finished picture onto another one.

#ifdef VERTEX
layout(location = 0) in vec2 aCorner;
uniform vec4 uArea;  // in clip space: corner and size
uniform vec2 uUsed;  // part of the picture
out vec2 vUv;

void main() {
    vec2 share = aCorner * 0.5 + 0.5;
    gl_Position = vec4(uArea.xy + share * uArea.zw, 0.0, 1.0);
    vUv = share * uUsed;
}
#endif

#ifdef FRAGMENT
uniform sampler2D uPicture;
uniform float uAlpha;
in vec2 vUv;
out vec4 oColor;

void main() {
    oColor = texture(uPicture, vUv) * uAlpha;
}
#endif
