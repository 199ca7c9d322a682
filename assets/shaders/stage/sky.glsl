// The gradient behind everything.

#ifdef VERTEX
layout(location = 0) in vec2 aCorner;
uniform vec3 uAhead;
uniform vec3 uAcross;
uniform vec3 uUp;
out vec3 vWay;

void main() {
    gl_Position = vec4(aCorner, 1.0, 1.0);
    vWay = uAhead + uAcross * aCorner.x + uUp * aCorner.y;
}
#endif

#ifdef FRAGMENT
uniform vec4 uTop;
uniform vec4 uHorizon;
uniform vec4 uBottom;
in vec3 vWay;
out vec4 oColor;

void main() {
    float height = normalize(vWay).y;
    float up = clamp(height * 1.5, 0.0, 1.0);
    vec3 color = mix(uHorizon.rgb, uTop.rgb, up * (2.0 - up));
    color = mix(color, uBottom.rgb, clamp(-height * 8.0, 0.0, 1.0));
    // A trace of noise, so that no steps show.
    color += fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) / 255.0 - 0.5 / 255.0;
    oColor = vec4(color, 1.0);
}
#endif
