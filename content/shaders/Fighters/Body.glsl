// A fighter's body, as solid as it is. A pass of the simpler kinds says LEGACY; of these, _GEmuLv1 has its light at the
// corners alone, _GEmuLv2 adds a highlight, and without both there is a bump map too.
// MAPS: it has textures beside the colours of its corners. RIM, FLASH, PETRIFIED: looks that are put on for a while.
@property color _Color 1 1 1 1
@property color _EmissionColor 0 0 0 0
@property float _EmissionGain 1
@property texture _EmissionMap white
@property float _Gloss 0.3
@property float _GlossAdjust 1
@property color _RimColor 1 1 1 1
@property float _RimRange 2
@property float _TimeSpeed 4
@property float _SpecialEffect 0
@property texture _DiffuseColorMapSE white
@property texture _NGMixMapSE flat
@keywords _GShadingTier1 _GShadingTier2 MAPS RIM FLASH PETRIFIED
@tag RenderType Opaque
@tag RenderEffect Glow

@common
@include Scene/Surface.glsl
#if defined(_GEmuLv1) || defined(_GShadingTier2)
#define PLAIN 1
#endif
#if defined(PETRIFIED) || (defined(MAPS) && !defined(PLAIN) && !defined(_GEmuLv2) && !defined(_GShadingTier1))
#define BUMPS 1
#endif
// Wherever something takes of the sun alone. All other light can be one sum.
#if !defined(PLAIN) || defined(BUMPS) || defined(_GShadingDebug)
#define SUN_APART 1
#endif
varying vec3 place;
varying float away;
varying vec2 texturePlace;
varying vec4 tint;
varying vec3 soft; // light from all around, and from the second lamp
#ifdef SUN_APART
varying vec3 sun;
#endif
varying vec3 way;
#ifdef PETRIFIED
varying vec3 inStone; // where in the block it was cut from
varying vec3 ownWay;
#endif

@vertex
uniform vec4 _Color;
uniform vec4 _GMainGIParams; // z: how much light from all around fighters take, w: how much of it they mirror

// What a lamp lights around a fighter shines back on the sides that he turns away from it. By the sky alone faces would be grey there.
float GetReturned(float facing)
{
    return 0.2 - 0.2 * facing;
}

void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    place = world.xyz;
    away = GetDistance(place);
    texturePlace = uv;
    tint = vec4(ToLight(color.rgb * _Color.rgb), color.a);
    way = normalize(normalToWorld * normal);
    Lamp primary = GetPrimary();
    float facing = dot(way, primary.direction);
    vec3 direct = primary.color * max(facing, 0.0);
    soft = GetAmbient(way) * _GMainGIParams.z * 2.0 + primary.color * GetReturned(facing);
#ifdef HAS_SECONDARY
    Lamp secondary = GetSecondary(place);
    facing = dot(way, secondary.direction);
    soft += secondary.color * (max(facing, 0.0) + GetReturned(facing));
#endif
#ifdef SUN_APART
    sun = direct;
#else
    soft += direct;
#endif
#ifdef PETRIFIED
    inStone = position;
    ownWay = normal;
#endif
    gl_Position = worldToClip * world;
}

@fragment
#ifdef LEGACY
uniform sampler2D _MainTex;
uniform sampler2D _BumpMap;
uniform sampler2D _GlossMap;
#define COLOR_MAP _MainTex
#define BUMP_MAP _BumpMap
#else
uniform sampler2D _DiffuseColorMap;
uniform sampler2D _SpecularColorMap;
uniform sampler2D _NGMixMap; // the way of the surface, and in alpha how smooth it is
uniform samplerCube _GDynamicObjectIndirectSpecularCubemap;
#define COLOR_MAP _DiffuseColorMap
#define BUMP_MAP _NGMixMap
#endif
uniform vec4 _GMainGIParams;
uniform sampler2D _EmissionMap;
uniform vec4 _EmissionColor;
uniform float _EmissionGain;
uniform float _Gloss;
uniform float _GlossAdjust;
uniform vec4 _RimColor;
uniform float _RimRange;
uniform float _TimeSpeed;
uniform float _SpecialEffect;
uniform sampler2D _DiffuseColorMapSE;
uniform sampler2D _NGMixMapSE;

#if defined(BUMPS) && !defined(PETRIFIED)
// The bump map's way, laid along the surface as its texture lies.
vec3 Bend(vec3 out_, vec3 bump)
{
    vec3 x = dFdx(place);
    vec3 y = dFdy(place);
    vec2 u = dFdx(texturePlace);
    vec2 v = dFdy(texturePlace);
    vec3 across = x * v.y - y * u.y;
    vec3 along = y * u.x - x * v.x;
    float scale = inversesqrt(max(max(dot(across, across), dot(along, along)), 1e-12));
    return normalize((across * bump.x + along * bump.y) * scale + out_ * max(bump.z, 0.1));
}
#endif

void main()
{
    vec3 surface = tint.rgb;
    float gloss = _Gloss * _GlossAdjust;
    vec3 out_ = normalize(way);
#ifdef SUN_APART
    vec3 direct = sun;
#else
    vec3 direct = vec3(0);
#endif
#ifdef MAPS
    surface *= ToLight(texture(COLOR_MAP, texturePlace).rgb);
#endif
    // What shines keeps its colour, or the sun would bleach every cape.
    vec3 mirrored = surface / max(max(surface.r, surface.g), max(surface.b, 0.15));
#if defined(PETRIFIED)
    // Bodies have no texture places for it: the stone lies against the three sides.
    vec3 side = abs(ownWay);
    vec2 spot = side.y > max(side.x, side.z) ? inStone.xz : side.x > side.z ? inStone.zy : inStone.xy;
    vec3 stone = ToLight(texture(_DiffuseColorMapSE, spot).rgb);
    surface = mix(surface, stone * (0.5 + dot(surface, vec3(0.3, 0.5, 0.2))), _SpecialEffect);
    vec2 bump = texture(_NGMixMapSE, spot).rg * 2.0 - 1.0;
    out_ = normalize(out_ + vec3(bump.x, bump.y, -bump.x) * _SpecialEffect);
#elif defined(BUMPS)
    vec4 bump = texture(BUMP_MAP, texturePlace);
    out_ = Bend(out_, bump.rgb * 2.0 - 1.0);
#ifdef LEGACY
    gloss *= texture(_GlossMap, texturePlace).r;
#else
    gloss *= bump.a;
    mirrored *= ToLight(texture(_SpecularColorMap, texturePlace).rgb);
#endif
#endif
#ifdef BUMPS
    direct = PRIMARY_COLOR * max(dot(out_, _GPrimaryLightDirection.xyz), 0.0);
#endif
    vec3 light = surface * Gather(soft + direct);
    vec3 shine = vec3(0);
    vec3 around = vec3(0);
    vec3 toEye = normalize(cameraPosition.xyz - place);
    float grazing = 1.0 - max(dot(out_, toEye), 0.0);
#ifndef PLAIN
    float highlight = max(dot(out_, normalize(_GPrimaryLightDirection.xyz + toEye)), 0.0);
    shine = direct * pow(highlight, mix(8.0, 120.0, gloss)) * gloss * (0.4 + gloss);
    float edge = grazing * grazing * grazing;
#if defined(LEGACY) || defined(_GShadingTier1)
    around = soft * edge * 0.3;
#else
    vec3 sky = textureLod(_GDynamicObjectIndirectSpecularCubemap, reflect(-toEye, out_), (1.0 - gloss) * 5.0).rgb;
    around = ToLight(sky) * _GMainGIParams.w * mix(gloss * 0.2, 0.5, edge) * 0.4 + soft * edge * 0.2;
#endif
    light += (shine + around) * mirrored;
#endif
#ifdef RIM
    float strength = 1.0;
#ifdef FLASH
    strength = (0.6 + 0.6 * sin(time.x * _TimeSpeed)) * (1.0 + _SpecialEffect);
#endif
    light += ToLight(_RimColor.rgb) * pow(grazing, max(_RimRange, 0.01)) * 3.0 * strength;
#endif
    vec3 glow = ToLight(_EmissionColor.rgb) * _EmissionGain;
#ifdef MAPS
    glow *= ToLight(texture(_EmissionMap, texturePlace).rgb);
#endif
    light += glow;
#ifndef PETRIFIED
    light += tint.rgb * (1.0 - tint.a) * 3.0; // a corner's alpha below 1 shines
#endif
    result = Show(light, away);
#ifdef _GShadingDebug
    result = ShowPart(surface, mirrored * gloss, out_, gloss, direct, surface * direct, shine * mirrored, soft, around);
#endif
}
