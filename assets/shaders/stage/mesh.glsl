// Flat-shaded models. The light is worked out at the corners, which costs little and looks the same on flat faces; only
// shadows and fog are looked up for each pixel.
// Switches: SHADOWS looks at the shadow map, SMOOTH at several places of it, PICTURE at the material's picture; WATER lets
// waves run over what looks up.

#ifdef VERTEX
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aColor;
layout(location = 4) in uvec4 aFinish;  // paint, gloss, glow, hidden sky
layout(location = 5) in vec4 aRow0;     // the instance's place
layout(location = 6) in vec4 aRow1;
layout(location = 7) in vec4 aRow2;
layout(location = 8) in vec4 aTint;

uniform mat4 uToClip;
uniform vec3 uEye;
uniform vec3 uToSun;
uniform vec4 uSun;
uniform vec4 uAbove;
uniform vec4 uBelow;

uniform vec4 uPaints[8];
uniform vec4 uTint;
uniform vec4 uLightTint;
uniform vec4 uShadeTint;
uniform vec4 uHighlight;
uniform vec4 uEmission;
uniform vec2 uGloss;  // strength, 1 for colours that no light changes
uniform vec4 uPicture;  // scale and offset

uniform mat4 uToNearShadow;
uniform mat4 uToFarShadow;
uniform vec2 uShadowOffset;  // along the normal, so that no face shades itself

out vec3 vShade;  // what the sky lights
out vec3 vLight;  // what the sun adds
out vec3 vFromEye;
out vec2 vAlphaGlow;
out vec3 vNearShadow;
out vec3 vFarShadow;
out vec2 vUv;
#ifdef WATER
out vec2 vWater;  // the place on the water
#endif

void main() {
    vec4 local = vec4(aPosition, 1.0);
    vec3 place = vec3(dot(aRow0, local), dot(aRow1, local), dot(aRow2, local));
    gl_Position = uToClip * vec4(place, 1.0);

    vec3 size = vec3(dot(vec3(aRow0.x, aRow1.x, aRow2.x), vec3(aRow0.x, aRow1.x, aRow2.x)),
                     dot(vec3(aRow0.y, aRow1.y, aRow2.y), vec3(aRow0.y, aRow1.y, aRow2.y)),
                     dot(vec3(aRow0.z, aRow1.z, aRow2.z), vec3(aRow0.z, aRow1.z, aRow2.z)));
    vec3 bent = aNormal / max(size, vec3(1e-12));
    vec3 normal = normalize(vec3(dot(aRow0.xyz, bent), dot(aRow1.xyz, bent), dot(aRow2.xyz, bent)));

    vec4 color = aColor * uPaints[aFinish.x] * uTint * aTint;
    vec3 finish = vec3(aFinish.yzw) / 255.0;
    vec3 toEye = normalize(uEye - place);
    float facing = dot(normal, uToSun);
    float up = normal.y * 0.5 + 0.5;

    vec3 sky = mix(uBelow.rgb, uAbove.rgb, up) * (1.0 - 0.62 * finish.z);
    // Edges that look away from the eye catch a little of the sky; flat ground doesn't.
    float rim = 1.0 - max(dot(normal, toEye), 0.0);
    rim = rim * rim * rim * 0.2 * up * (1.0 - normal.y * normal.y) * (1.0 - finish.z);
    float gloss = clamp(uGloss.x + finish.x, 0.0, 1.0);
    float highlight = pow(max(dot(normal, normalize(toEye + uToSun)), 0.0), 28.0) * gloss * step(0.0, facing);

    vShade = color.rgb * uShadeTint.rgb * sky + uAbove.rgb * rim;
    vLight = (color.rgb * uLightTint.rgb * max(facing, 0.0) + uHighlight.rgb * highlight) * uSun.rgb;
    float glow = max(finish.y, uGloss.y);
    vShade = mix(vShade, color.rgb, glow) + uEmission.rgb;
    vLight *= 1.0 - glow;

    vFromEye = place - uEye;
    vAlphaGlow = vec2(color.a, glow);
    vUv = aUv * uPicture.xy + uPicture.zw;
#ifdef WATER
    vWater = aPosition.xz;
#endif
    vNearShadow = (uToNearShadow * vec4(place + normal * uShadowOffset.x, 1.0)).xyz;
    vFarShadow = (uToFarShadow * vec4(place + normal * uShadowOffset.y, 1.0)).xyz;
}
#endif

#ifdef FRAGMENT
uniform vec4 uHorizon;
uniform vec3 uFog;     // start, 1 / length, strength
uniform vec2 uShadow;  // strength, distance
uniform float uAdds;   // 1 for what only adds light
#ifdef SHADOWS
uniform vec4 uNearShadow;   // where the map holds the sharp picture of what is near: middle, half size
uniform vec4 uShadowSteps;  // to the places that smooth a shadow's edge
uniform vec3 uShadowColumns;  // where shadows without smooth edges are seen: middle, half the width, how fast they fade
uniform sampler2DShadow uShadowMap;
#endif
#ifdef PICTURE
uniform sampler2D uPictureMap;
#endif

#ifdef WATER
uniform vec3 uWaves;  // strength, time, 1 where there is a sky to mirror
uniform vec3 uToSun;
uniform vec4 uSun;
uniform vec4 uSkyTop;
in vec2 vWater;
#endif

in vec3 vShade;
in vec3 vLight;
in vec3 vFromEye;
in vec2 vAlphaGlow;
in vec3 vNearShadow;
in vec3 vFarShadow;
in vec2 vUv;
out vec4 oColor;

// Bright colours come closer to white the more light there is, but keep their shape.
vec3 soften(vec3 light) {
    vec3 above = max(light - 0.72, 0.0);
    return min(light, 0.72) + 0.28 * (1.0 - exp(-above / 0.28));
}

#ifdef WATER
// Trains of waves that cross each other: the slope in x and z, and the height.
vec3 waves(vec2 at) {
    at += 0.16 * sin(at.yx * 2.1 + uWaves.y * vec2(0.7, -0.6));
    const vec2 ways[4] = vec2[4](vec2(4.9, 2.1), vec2(-3.6, 4.6), vec2(-1.3, -6.1), vec2(11.7, 5.2));
    vec3 result = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        float phase = dot(ways[i], at) + uWaves.y * (1.4 + 0.4 * float(i));
        float height = i < 3 ? 1.0 : 0.3;
        result += height * vec3(ways[i] * cos(phase), sin(phase));
    }
    return result;
}

// What is seen in and on the water; the colour is that of its depth.
vec3 flood(vec3 deep, float sun, float away) {
    vec3 wave = waves(vWater);
    // Far away they can't be told apart.
    float calm = uWaves.x / (1.0 + uWaves.z * 0.0002 * away * away * away);
    vec3 toEye = -vFromEye / away;
    vec3 normal = normalize(vec3(-wave.x, 38.0 / max(calm, 0.05), -wave.y));
    // The sun draws a net of light on the ground, and shines on the crests.
    float net = 1.0 - smoothstep(0.05, 0.5, abs(wave.z + 0.25));
    vec3 color = deep * (0.92 + 0.11 * calm * wave.z) + uSun.rgb * (0.2 * net * calm * (0.35 + 0.65 * sun));
    if (uWaves.z == 0.0) return color;
    float steep = 1.0 - max(dot(normal, toEye), 0.0);
    vec3 mirrored = mix(uHorizon.rgb, uSkyTop.rgb, clamp(1.5 * reflect(-toEye, normal).y, 0.0, 1.0));
    color = mix(color, mirrored, 0.08 + 0.65 * steep * steep * steep * steep);
    float glint = pow(max(dot(normal, normalize(toEye + uToSun)), 0.0), 260.0);
    return color + uSun.rgb * (0.9 * glint * sun * calm);
}
#endif

void main() {
    float away = length(vFromEye);
    float sun = 1.0;
#ifdef SHADOWS
    vec2 outside = abs(vNearShadow.xy - uNearShadow.xy) - uNearShadow.zw;
    vec3 shadowPlace = max(outside.x, outside.y) < 0.0 ? vNearShadow : vFarShadow;
#ifdef SMOOTH
    vec3 one = vec3(uShadowSteps.xy, 0.0);
    vec3 other = vec3(uShadowSteps.zw, 0.0);
    float lit = 0.25 * (texture(uShadowMap, shadowPlace + one) + texture(uShadowMap, shadowPlace - one) +
                        texture(uShadowMap, shadowPlace + other) + texture(uShadowMap, shadowPlace - other));
#else
    // Beside the canvas the lookups are left out: they are a third of what a processor does for a picture.
    float inside = clamp((uShadowColumns.y - abs(gl_FragCoord.x - uShadowColumns.x)) * uShadowColumns.z, 0.0, 1.0);
    float lit = 1.0;
    if (inside > 0.0) lit = mix(1.0, textureLod(uShadowMap, shadowPlace, 0.0), inside);
#endif
    float shadow = (1.0 - lit) * uShadow.x;
    sun -= shadow * clamp((1.0 - away / uShadow.y) * 8.0, 0.0, 1.0);
#endif
    vec3 color = vShade + vLight * sun;
#ifdef WATER
    color = flood(color, sun, away);
#endif
    float alpha = vAlphaGlow.x;
#ifdef PICTURE
    vec4 picture = texture(uPictureMap, vUv);
    color *= picture.rgb / max(picture.a, 1e-4);
    alpha *= picture.a;
#endif
    color = mix(soften(color), color, vAlphaGlow.y);
    float fog = clamp((away - uFog.x) * uFog.y, 0.0, 1.0);
    color = mix(color, uHorizon.rgb * (1.0 - uAdds), fog * (2.0 - fog) * uFog.z);
    oColor = vec4(clamp(color, 0.0, 1.0) * alpha, alpha * (1.0 - uAdds));
}
#endif
