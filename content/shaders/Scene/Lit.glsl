// Solid things in the scene's lights. A pass of the ground says GROUND: it takes shadows and mirrors what stands on it.
// Most light is found at the corners: a screen has many more pixels. For the same reason materials say what they do without:
// COLOURS has no texture, MATTE no gloss.
@property texture _MainTex white
@property color _Color 1 1 1 1
@property color _EmissionColor 0 0 0 0
@property float _Gloss 0.3
@property texture _LightMap black
@keywords _GShadingTier2 LIGHTMAP _GUseCombinedLightmaps COLOURS MATTE

@common
@include Scene/Surface.glsl
#if defined(_GShadingTier2) || defined(_GForceSimpleShading)
#define PLAIN 1
#endif
// Wherever something takes of the sun alone. All other light can be one sum.
#if !defined(PLAIN) || defined(_GShadingDebug) || defined(LIGHTMAP) || (defined(GROUND) && !defined(_GForceShadowMaskOff))
#define SUN_APART 1
#endif
varying float away;
varying vec2 texturePlace;
varying vec2 lightMapPlace;
varying vec4 tint;
varying vec3 soft; // light from all around, and from the second lamp
#ifdef SUN_APART
varying vec3 sun;
#endif
#if !defined(PLAIN) || defined(_GShadingDebug)
varying vec3 place;
varying vec3 way;
#endif

@vertex
uniform vec4 _MainTex_ST;
uniform vec4 _LightMap_ST;
uniform vec4 _Color;

void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    away = GetDistance(world.xyz);
    texturePlace = uv * _MainTex_ST.xy + _MainTex_ST.zw;
    lightMapPlace = uv2 * _LightMap_ST.xy + _LightMap_ST.zw;
    tint = vec4(ToLight(color.rgb * _Color.rgb), color.a);
    vec3 out_ = normalize(normalToWorld * normal);
    Lamp primary = GetPrimary();
    vec3 direct = primary.color * max(dot(out_, primary.direction), 0.0);
    soft = GetAmbient(out_);
#ifdef HAS_SECONDARY
    Lamp secondary = GetSecondary(world.xyz);
    soft += secondary.color * max(dot(out_, secondary.direction), 0.0);
#endif
#ifdef SUN_APART
    sun = direct;
#else
    soft += direct;
#endif
#if !defined(PLAIN) || defined(_GShadingDebug)
    place = world.xyz;
    way = out_;
#endif
    gl_Position = worldToClip * world;
}

@fragment
uniform sampler2D _MainTex;
uniform sampler2D _LightMap;
uniform vec4 _EmissionColor;
uniform float _Gloss;
uniform vec4 _GMainGIParams; // x: the strength of light maps

#ifdef GROUND
uniform sampler2D _GDynamicShadowMark;
uniform sampler2D _GReflectionMap;
uniform float _Mirror;
#endif

void main()
{
    vec3 surface = tint.rgb;
#ifndef COLOURS
    surface *= ToLight(texture(_MainTex, texturePlace).rgb);
#endif
#ifdef SUN_APART
    vec3 direct = sun;
#else
    vec3 direct = vec3(0);
#endif
    vec3 around = soft;
#ifdef LIGHTMAP
    around = texture(_LightMap, lightMapPlace).rgb * _GMainGIParams.x;
#ifdef _GUseCombinedLightmaps
    direct = vec3(0);
#endif
#endif
#ifdef GROUND
    vec2 screen = gl_FragCoord.xy * targetSize.zw;
#ifndef _GForceShadowMaskOff
    direct *= 1.0 - texture(_GDynamicShadowMark, screen).r;
#endif
#endif
    vec3 light = surface * Gather(around + direct);
#ifndef PLAIN
    vec3 out_ = normalize(way);
    vec3 toEye = normalize(cameraPosition.xyz - place);
    float grazing = 1.0 - max(dot(out_, toEye), 0.0);
    light += around * grazing * grazing * grazing * grazing * 0.25;
    vec3 gloss = vec3(0);
#ifndef MATTE
    float shine = max(dot(out_, normalize(GetPrimary().direction + toEye)), 0.0);
    gloss = direct * pow(shine, mix(8.0, 120.0, _Gloss)) * _Gloss;
    light += gloss;
#endif
#if defined(GROUND) && !defined(_GForcePlanarReflectionOff)
    light += texture(_GReflectionMap, screen + out_.xz * 0.02).rgb * _Mirror * (0.4 + 0.6 * grazing);
#endif
#endif
    light += ToLight(_EmissionColor.rgb) + tint.rgb * (1.0 - tint.a) * 3.0; // a corner's alpha below 1 shines
    result = Show(light, away);
#if defined(_GShadingDebug) && !defined(PLAIN)
    result = ShowPart(surface, vec3(_Gloss), out_, _Gloss, direct, surface * direct, gloss, around, around);
#endif
}
