#pragma draw opaque
uniform sampler2D _BaseTexture;
uniform vec4 _BaseColor = vec4(1);
uniform float _Smoothness = 0.35;
uniform float _Metallic = 0;
uniform float _Paint = 1;   // 0 hides the vertex colours, of which a drawing keeps the dark ones
#include "surface"

#ifdef FRAGMENT
#ifndef DRAFT
float random(vec3 cell) {
    cell = fract(cell * vec3(0.1031, 0.1030, 0.0973));
    cell += dot(cell, cell.yxz + 33.33);
    return fract((cell.x + cell.y) * cell.z);
}

// Smooth noise from -0.5 to 0.5.
float noise(vec3 place) {
    vec3 cell = floor(place), t = place - cell;
    t *= t * (3 - 2 * t);
    vec4 corners;
    for (int i = 0; i < 4; i++) {
        vec3 corner = cell + vec3(i & 1, i >> 1, 0);
        corners[i] = mix(random(corner), random(corner + vec3(0, 0, 1)), t.z);
    }
    return mix(mix(corners.x, corners.y, t.x), mix(corners.z, corners.w, t.x), t.y) - 0.5;
}

// Skin of one even colour looks like plastic. On a face it has redder and paler places, and pores.
vec3 complexion(vec3 fromHead) {
    const float Blotches = 15, Pores = 150;   // for each length of a head's half height
    float size = length(_Skull[1]), distance = length(fromHead) / max(size, 1e-6);
    vec3 axis = _Skull[1] / max(size, 1e-6), front = normalize(_Skull[2] + 1e-9);
    vec3 place = vec3(dot(fromHead, axis), dot(fromHead, front), dot(fromHead, cross(axis, front))) / max(size, 1e-6) + 8;
    float pore = noise(Pores * place) * clamp(2 - Pores * length(fwidth(place)), 0, 1);   // not in the distance, where they would flicker
    return 1 + smoothstep(2.3, 1.5, distance) * step(1e-6, size) * (noise(Blotches * place) * vec3(0.01, -0.035, -0.03) + 0.04 * pore);
}

// How dark the creases are that the skin has along a line: one, or three side by side.
float darkness(vec2 line) {
    const float HalfWidth = 0.0004, Apart = 0.0022;   // in metres
    float strength = smoothstep(0, 0.24, line.y), pixel = length(vec2(dFdx(line.x), dFdy(line.x)));
    vec2 distances = abs(vec2(line.x, abs(line.x) - Apart));
    vec2 lines = smoothstep(vec2(HalfWidth + pixel), vec2(0), distances) * min(1, 2 * HalfWidth / max(pixel, 1e-7));
    return strength * max(step(0.5, creases) * lines.x, 0.7 * strength * step(1.5, creases) * lines.y);
}
#endif

// With 2 creases, the line is the edge of a fold, and this is how dark its outer side is.
float foldShade(vec2 line) {
    const float Width = 0.006;   // in metres
    return 0.5 * smoothstep(0, 0.24, line.y) * smoothstep(Width, 0, line.x) * smoothstep(-0.3 * Width, 0, line.x);
}

void main() {
    vec4 skin = texture(_BaseTexture, texCoord) * _BaseColor;
    // The vertex colour covers the skin, which shows through by the vertex alpha. This keeps lips visible on any skin tone.
    float bare = mix(1, abs(tint.a), _Paint);
    vec3 fromHead = worldPos - _Skull[0];
    float isBody = step(4 * dot(_Skull[1], _Skull[1]), dot(fromHead, fromHead));
    vec3 up = normalize(_Skull[1] + 1e-9), front = normalize(_Skull[2] + 1e-9), aside = normalize(cross(_Skull[1], _Skull[2]) + 1e-9);
    vec3 toFace = viewDirection(worldPos);
    float viewMetres = 2 / (_Projection[1][1] * gl_FragCoord.w);
    float above = -dot(toFace, up), fromSide = abs(dot(aside, toFace)), besideFace = abs(dot(normalize(fromHead), aside));
#ifdef LOOKS
    // In a drawing, faint paint such as a blush would look like dirt, and so would the shade below collars, the only paint below the head.
    // Eyes, which have no skull, are dark enough to be seen from afar.
    float drawn = look(BASE, vec4(0)).a, isEye = float(_Skull[1] == vec3(0));
    if (drawn > 0.5 && tint.a < 0) discard;   // Single hairs would make the edges of brows and lashes ragged.
    // Brows are one dark shape in place of their paint. Around them, the fold line has the distance from their middle; see SkinLines.
    float luminance = dot(tint.rgb, vec3(0.2, 0.7, 0.1)), isAtBrow = step(foldLine.y, -0.5), isDark = 1 - smoothstep(0.2, 0.26, luminance);
    // Its own slope is steep where that ends, and would leave specks.
    float isBrow = drawn * isAtBrow * clamp(0.5 + (0.01 * (-1 - foldLine.y) - abs(foldLine.x)) * _Size.y / (1.5 * viewMetres), 0, 1);
    // Lashes are ink. Seen from below, only their front is, or they would be a blot above the eye.
    float ofSkin = max(smoothstep(0.25, 0.4, bare - mix(0.3, -0.2, smoothstep(0, 0.2, -above)) * isDark), max(isAtBrow, isBody));
    // Irises are dark above and have their full colour below.
    float isPale = tint.r * step(0.25, bare);
    bare = mix(bare, mix(ofSkin, mix(bare, 1, 0.7 * isPale), isEye), drawn);
    // The nose has one line. Nostrils, which are redder than lashes and have less blue than the mouth, would be blots beside it.
    float opacity = 1 - tint.a;
    vec3 excess = vec3(tint.r - tint.g - 0.09 * opacity, tint.g - tint.b - 0.01 * opacity, 1 - 0.8 * opacity - luminance);
    float isNostril = (1 - isEye) * step(0, min(min(excess.x, excess.y), excess.z));
    bare = max(bare, drawn * isNostril);
    // Seen from below, they are in the shade. The paint of short hair is as red, and that of lips is lighter.
    float isInNose = isNostril * step(besideFace, 0.15) * step(0.5, dot(normalize(fromHead), front)) * step(luminance, 0.22);
    float nostril = drawn * isInNose * smoothstep(0.25, 0.4, -above) * drawnEdge(opacity, 0.5);
    // Without its colours, a drawn figure still has what is inked or toned: brows, lashes, an open mouth, pupils and irises.
    float inked = (1 - isNostril) * (1 - smoothstep(0.48, 0.58, luminance)) * (1 - smoothstep(0.2, 0.6, tint.a));
    vec3 plain = skin.rgb;
    skin.rgb *= 1 - drawn * mix(max(0.85 * inked, 0.4 * isEye * tint.a), 0.4 * isEye, _Paint);
#endif
    vec3 color = mix(tint.rgb, skin.rgb, bare);
#ifndef DRAFT
    vec3 detail = complexion(fromHead);
#ifdef LOOKS
    detail = mix(detail, vec3(1), drawn);
#endif
    color *= detail;
#endif
    // The line along the bridge of the nose, which only shows from beside, has a third of its thickness and a negative sign.
    float isBridge = (1 - isBody) * step(foldLine.y, -1e-6) * step(-0.5, foldLine.y);
    float thickness = mix(foldLine.y, -3 * foldLine.y, isBridge);
    // Brows have similar numbers at their edges.
    inkedLine.y = thickness * mix(1, step(besideFace, 0.06) * step(dot(fromHead, up), 0), isBridge);
    // Drawings only have the middle of a fold, or a smile would make a face old.
    if (creases == 2) inkedLine.y *= smoothstep(0.26, 0.38, thickness);
    // In a whole figure, wrinkles and knuckles would be stray marks. Only the strongest lines remain: those of noses and ears.
    float isKnuckle = isBody * (1 - step(0.5, creases) * step(creases, 1.5));   // Nails are seen from further away.
    vec2 fading = mix(vec2(1.3, 2.3), vec2(0.4, 0.8), isKnuckle);
    inkedLine.y *= mix(1, smoothstep(0.7, 1.6, inkedLine.y), smoothstep(fading.x, fading.y, viewMetres));
    // Where the skin turns away, as within an ear seen from the front, and halfway between two lines, there would be scratches.
    float steepness = length(vec2(dFdx(foldLine.x), dFdy(foldLine.x))) * _Size.y / viewMetres;
    inkedLine.y *= smoothstep(5, 3.5, steepness);
    float slope = steepness * abs(dot(normalize(surfaceNormal), toFace));   // on the skin
    vec2 line = vec2(inkedLine.x, foldLine.y);
    float crease = creases == 2 ? foldShade(line) : 0;
#ifndef DRAFT
    if (creases != 2) crease = darkness(line) * smoothstep(1.6, 1.2, slope);
#endif
#ifdef LOOKS
    crease *= 1 - drawn;
#endif
    color *= 1 - crease * vec3(0.25, 0.38, 0.38);
    // Seen from the front or from behind, an ear only has a line where it meets the head.
    float fromBehind = dot(toFace, front);
    // The rest of a face has no lines in profile, where the one above the eye would be a scratch.
    float isEar = (1 - isBody) * step(0.85, besideFace);
    float earLine = smoothstep(0.3, 0.45, fromSide) * smoothstep(0.85, 0.7, fromBehind);
    earLine *= smoothstep(1.6, 1.2, slope);   // Its lines lie closer together.
    inkedLine.y *= mix(mix(smoothstep(0.97, 0.85, fromSide), 1, isBody), earLine, isEar);
    inkedLine.y *= mix(1, smoothstep(0.35, 0.5, fromSide * inversesqrt(max(1 - above * above, 0.1))), isBridge);
    inkedLine.y *= mix(1, smoothstep(0.2, 0.45, inkedLine.y), isEar);   // There, the thin ends of lines would be specks.
    // Seen from above, a face is so short that its lines would meet. Those of its outlines are enough.
    inkedLine.y *= mix(smoothstep(0.8, 0.6, above), 1, max(isBody, isBridge));
    // A trace still keeps out the lines of small steps, except where the nose covers the mouth, and an ear the cheek.
    float isTrace = 1 - (1 - isBody) * max(step(besideFace, 0.25) * step(0.35, above), isEar * step(0.8, fromBehind));
    inkedLine.y = max(inkedLine.y, min(thickness, 1e-5 * isTrace));
#ifdef LOOKS
    inkedLine.y = mix(inkedLine.y, 1e-5, isInNose);
    // Only the upper one of two drawn lips, which has the shadow, differs much from the skin. They are the reddest paint with this alpha.
    float isLip = (1 - isEye) * step(0.145, tint.a) * step(0.15, tint.r - tint.g), lipTone = 0.92 * dot(skin.rgb, vec3(0.2, 0.7, 0.1));
    float redness = clamp(1.2 * (tint.r - tint.g) - 0.1, 0, 1);   // Painted lips keep more of their colour.
    vec3 lips = mix(skin.rgb, tint.rgb * (lipTone / max(luminance, 0.01)), redness * mix(0.3, 1, drawnEdge(inkedLine.x, 0)));
    color = mix(color, mix(lips, skin.rgb, bare), drawn * isLip * _Paint * smoothstep(0.3, 0.42, luminance));
    // Lashes are ink. The colours of a drawing would turn their brown to red. The inside of a mouth is redder, and would be a black hole.
    vec3 ink = 0.15 * mix(color, vec3(luminance), 0.7);
    float isInk = drawn * (1 - isEye) * (1 - bare) * isDark;
    color = mix(color, tint.r - tint.g > 0.1 ? skin.rgb * vec3(0.45, 0.4, 0.4) : ink, isInk);
    // Teeth are one white shape, and the tongue is a red one. The rest of an open mouth is dark.
    float isMouth = drawn * (1 - isEye) * (1 - isBody) * (1 - isAtBrow) * step(tint.a, 0.02) * step(0.2, luminance);
    vec3 inside = skin.rgb * mix(vec3(0.45, 0.4, 0.4), vec3(0.68, 0.46, 0.44), drawnEdge(tint.r - tint.g, 0.28));
    color = mix(color, mix(inside, vec3(0.93), drawnEdge(luminance + tint.g - tint.r, 0.37)), isMouth);
    // Drawn eyes have flat tones: whites without shade, whose corners would fade into the skin, and irises that are darker below the lid
    // and have an inked rim. `light` is a part of the iris's colour.
    float light = mix(tint.a, 2 - tint.a, tint.r), isWhite = smoothstep(0.2, 0.35, luminance - 2 * tint.a);
    // Seen from aside, as the other eye beyond the nose, they would be one dark blot with the pupil.
    vec2 dark = mix(vec2(0.4, 0.75), vec2(0.12, 0.42), smoothstep(0.35, 0.65, abs(dot(normalize(surfaceNormal), toFace))));
    vec3 iris = plain * mix(dark.x, mix(dark.y, 1, smoothstep(0.86, 1.0, light)), smoothstep(0.35, 0.5, tint.a));
    float isPainted = step(luminance * tint.a, 0.995);   // What has no paint is no eye.
    color = mix(color, mix(iris, vec3(0.93), isWhite), drawn * isEye * isPainted * _Paint * step(tint.r, 1.01));
    color = mix(color, plain * vec3(0.34, 0.29, 0.24), isBrow);
    // From below, the underside of the nose is one shadow around them.
    vec3 inSkull = vec3(dot(fromHead, aside), dot(fromHead, up), dot(fromHead, front)) / max(length(_Skull[1]), 1e-6);
    float isNose = (1 - isBody) * step(-0.5, inSkull.y) * step(inSkull.y, -0.2) * step(0.6, inSkull.z) * step(abs(inSkull.x), 0.3);
    float underside = isNose * smoothstep(0.2, 0.35, -above) * drawnEdge(-dot(normalize(surfaceNormal), up), 0.35);
    color = mix(color, plain * vec3(0.9, 0.8, 0.8), drawn * underside);
    color = mix(color, plain * vec3(0.6, 0.46, 0.46), nostril);
    // From near, the nose has one small shadow beside its tip, and so has the lower lip below it.
    vec3 form = normalize(surfaceNormal);
    float besideNose = -dot(form, 0.7 * (sign(dot(aside, _DrawnKey.xyz)) * aside + up)) - 0.6;
    float atNose = min(min(inSkull.y + 0.56, -0.33 - inSkull.y), 0.28 - abs(inSkull.x));
    float belowLip = min(-dot(form, up) - 0.3, 2 * min(min(inSkull.y + 0.84, -0.68 - inSkull.y), 0.18 - abs(inSkull.x)));
    float isFront = (1 - isBody) * (1 - isEye) * step(0.55, inSkull.z);
    float faceShade = isFront * smoothstep(1.2, 0.8, viewMetres) * drawnEdge(max(min(besideNose, 2 * atNose), belowLip), 0);
    // So is the back of an ear, which would have no border to the cheek.
    float behindEar = isEar * step(dot(normalize(fromHead), front), -0.22) * drawnEdge(-dot(normalize(surfaceNormal), front), 0.5);
    color = mix(color, plain * vec3(0.91, 0.86, 0.85), drawn * behindEar);
    // In a whole figure, an eye is a dark iris below one line, which is the shadow of the lid. With every colour it would be a grey smudge.
    float white = (1 - tint.a) * smoothstep(0.6, 0.78, luminance) * step(tint.r, 1.01);
    float isIris = isEye * isPainted * (1 - white) * step(tint.r, 1.01);
    color = mix(color, 0.35 * min(color, 0.5), drawn * isIris * smoothstep(0.8, 1.8, viewMetres));
#endif
    // Lips lose their gloss where their colour fades into the skin.
    float gloss = mix(min(_Smoothness, 0.35), _Smoothness, max(1 - bare, float(_Skull[1] == vec3(0))));
    Surface s = surfaceOf(color, gloss, _Metallic, SKIN);
#ifdef LOOKS
    s.inFold = faceShade;
#endif
    emitLitPixel(vec4(lightSurface(s), skin.a));
#if defined LOOKS && defined MARKS
    // Lashes are ink already, so they are details for outlines (see DrawItem.Thing).
    if (isInk > 0.5 && isBody < 0.5 && tint.r - tint.g < 0.1) secondResult.r = 128 / 255.0;
#endif
}
#endif
