// One step of a wide blur: down to half the size, or with UP back to twice the size.

#ifdef VERTEX
uniform vec4 uPart;  // of the source: corner and size, 0..1
out vec2 vUv;

void main() {
    vec2 corner = vec2((gl_VertexID & 1) * 2, (gl_VertexID >> 1) * 2);
    gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
    vUv = uPart.xy + corner * uPart.zw;
}
#endif

#ifdef FRAGMENT
uniform sampler2D uSource;
uniform vec2 uStep;  // half a pixel of the source, stretched a little for blurs between two depths
uniform vec4 uEdge;  // nothing beyond it is looked at
in vec2 vUv;
out vec4 oColor;

vec4 Look(float x, float y) {
    return texture(uSource, clamp(vUv + vec2(x, y) * uStep, uEdge.xy, uEdge.zw));
}

void main() {
#ifdef UP
    oColor = (Look(-2.0, 0.0) + Look(2.0, 0.0) + Look(0.0, -2.0) + Look(0.0, 2.0) +
              2.0 * (Look(-1.0, -1.0) + Look(1.0, -1.0) + Look(-1.0, 1.0) + Look(1.0, 1.0))) / 12.0;
#else
    oColor = (4.0 * Look(0.0, 0.0) + Look(-1.0, -1.0) + Look(1.0, -1.0) + Look(-1.0, 1.0) + Look(1.0, 1.0)) / 8.0;
#endif
}
#endif
