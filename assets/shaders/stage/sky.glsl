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
uniform float uStars;
in vec3 vWay;
out vec4 oColor;

// At most one in each cell of a grid around the eye, at a place and of a size of its own.
float star(vec3 way) {
    vec2 place = vec2(atan(way.x, way.z) * 28.0112699, way.y * 32.0);  // 176 cells all around
    vec3 chance = fract(sin(floor(place) * mat3x2(127.1, 311.7, 269.5, 183.3, 419.2, 371.9)) * 43758.5453);
    float away = length(fract(place) - 0.15 - 0.7 * chance.xy);
    float size = 0.11 * chance.z - 0.045;
    return clamp((size - away) * 60.0, 0.0, 1.0);
}

void main() {
    vec3 way = normalize(vWay);
    float height = way.y;
    float up = clamp(height * 1.5, 0.0, 1.0);
    vec3 color = mix(uHorizon.rgb, uTop.rgb, up * (2.0 - up));
    color = mix(color, uBottom.rgb, clamp(-height * 8.0, 0.0, 1.0));
    if (uStars > 0.0) color += uStars * clamp(height * 5.0, 0.0, 1.0) * star(way);
    // A trace of noise, so that no steps show.
    color += fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) / 255.0 - 0.5 / 255.0;
    oColor = vec4(color, 1.0);
}
#endif
