// Everything flat: sprites, letters, round rectangles, textures.
// Switches: PICTURE shows one texture in place of the atlas, MASKED looks at a mask, TO_MASK draws one, WORLD stands in
// the 3D world, where a pixel has no fixed size.

#ifdef VERTEX
layout(location = 0) in vec2 aPosition;
layout(location = 1) in vec2 aUv;
layout(location = 2) in vec4 aShape;  // place from the middle, half the size
layout(location = 3) in vec4 aEdge;   // radius, border, softness, shine
layout(location = 4) in vec4 aColor;
layout(location = 5) in vec4 aLook;   // layer, additive, strength of the shine, gray

uniform mat4 uToClip;

out vec3 vUv;
out vec4 vShape;
out vec4 vEdge;
out vec4 vColor;
out vec3 vLook;

void main() {
    gl_Position = uToClip * vec4(aPosition, 0.0, 1.0);
    vUv = vec3(aUv, aLook.x * 255.0);
    vShape = aShape;
    vEdge = aEdge;
    vColor = aColor;
    vLook = aLook.yzw;
}
#endif

#ifdef FRAGMENT
in vec3 vUv;
in vec4 vShape;
in vec4 vEdge;
in vec4 vColor;
in vec3 vLook;

#ifdef PICTURE
uniform sampler2D uPicture;
#else
uniform sampler2DArray uAtlas;
#endif

#ifdef MASKED
uniform sampler2D uMask;
uniform sampler2D uMaskAround;
uniform vec4 uMaskPlace;  // corner and size, in pixels
uniform vec3 uMaskUse;    // share of the mask, of the one around it, and always
#endif

out vec4 oColor;

void main() {
#ifdef PICTURE
    vec4 color = texture(uPicture, vUv.xy);
#elif defined(WORLD)
    vec4 color = vUv.z > 254.5 ? vec4(1.0) : texture(uAtlas, vUv);
#else
    vec4 color = vUv.z > 254.5 ? vec4(1.0) : textureLod(uAtlas, vUv, 0.0);
#endif
    color *= vColor;

    // How far outside of the round rectangle this pixel is.
    vec2 corner = abs(vShape.xy) - vShape.zw + vEdge.x;
    float away = length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - vEdge.x;
    float softness = vEdge.z;
#ifdef WORLD
    softness = max(softness, 1.2 * max(fwidth(vShape.x), fwidth(vShape.y)));
#endif
    float cover = clamp(0.5 - away / softness, 0.0, 1.0);
    if (softness > 1.5) cover = cover * cover * (3.0 - 2.0 * cover);
    cover -= clamp(0.5 - (away + vEdge.y) / softness, 0.0, 1.0);
    color *= cover;

    float band = max(1.0 - abs(vEdge.w), 0.0);
    color.rgb += vLook.y * band * band * (3.0 - 2.0 * band) * color.a;
    color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), vLook.z);

#ifdef MASKED
    vec2 place = (gl_FragCoord.xy - uMaskPlace.xy) / uMaskPlace.zw;
    color *= dot(uMaskUse, vec3(texture(uMask, place).a, texture(uMaskAround, place).a, 1.0));
#endif
#ifdef TO_MASK
    oColor = vec4(color.a);
#else
    oColor = vec4(color.rgb, color.a * (1.0 - vLook.x));
#endif
}
#endif
