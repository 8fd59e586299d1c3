@include Scene/Light.glsl
@keywords _GPrimaryDirSpecSecondaryPointSpec _GPrimaryDirSpecSecondaryDirSpec _GShadingDebug
// What only solid surfaces take of the light: the second lamp, and one part of it alone. Whoever needs neither does without
// this file: each of its keywords makes another program.
uniform vec4 _GSecondaryLightPos; // a direction, or a place and one over its reach
#ifdef DYNAMIC_OBJECT
uniform vec4 _GSecondaryLightColorForDynamicObj;
#define SECONDARY_COLOR _GSecondaryLightColorForDynamicObj.rgb
#else
uniform vec4 _GSecondaryLightColorForStaticObj;
#define SECONDARY_COLOR _GSecondaryLightColorForStaticObj.rgb
#endif

#if defined(_GPrimaryDirSpecSecondaryPointSpec) || defined(_GPrimaryDirSpecSecondaryDirSpec)
#define HAS_SECONDARY 1
#endif

Lamp GetSecondary(vec3 place)
{
#if defined(_GPrimaryDirSpecSecondaryPointSpec)
    vec3 way = _GSecondaryLightPos.xyz - place;
    float far = length(way) * _GSecondaryLightPos.w;
    float reach = clamp(1.0 - far * far, 0.0, 1.0);
    return Lamp(normalize(way), SECONDARY_COLOR * reach * reach);
#elif defined(_GPrimaryDirSpecSecondaryDirSpec)
    return Lamp(_GSecondaryLightPos.xyz, SECONDARY_COLOR);
#else
    return Lamp(vec3(0, 1, 0), vec3(0));
#endif
}

#ifdef _GShadingDebug
uniform vec4 shadingDebug_ComponentSelector_G0; // what the surface is: diffuse and specular colour, normal, gloss
uniform vec4 shadingDebug_ComponentSelector_G2; // direct light: itself, then what it makes of the surface, in parts and in all
uniform vec4 shadingDebug_ComponentSelector_G3; // indirect light: diffuse and what it makes of the surface, specular and the same
uniform vec4 shadingDebug_ComponentSelector_G4; // all of it, and what that makes
uniform float shadingDebug_ToneMappingSwitch;

// One part of the light alone.
vec4 ShowPart(vec3 surface, vec3 specular, vec3 normal, float gloss, vec3 direct, vec3 directDiffuse, vec3 directSpecular,
    vec3 around, vec3 mirrored)
{
    vec4 a = shadingDebug_ComponentSelector_G0;
    vec4 b = shadingDebug_ComponentSelector_G2;
    vec4 c = shadingDebug_ComponentSelector_G3;
    vec4 d = shadingDebug_ComponentSelector_G4;
    vec3 light = surface * a.x + specular * a.y + ToLight(normal * 0.5 + 0.5) * a.z + vec3(gloss * gloss) * a.w
        + direct * b.x + directDiffuse * b.y + directSpecular * b.z + (directDiffuse + directSpecular) * b.w
        + around * c.x + around * surface * c.y + mirrored * c.z + mirrored * specular * c.w
        + (around + mirrored) * d.x + (around * surface + mirrored * specular) * d.y;
    // The frame still bends it by the tone curve: without that wish, it is bent back first.
    vec3 straight = min(light, vec3(0.98));
    straight = _GToneMappingParams.w * straight / max(1.0 - _GToneMappingParams.z * straight, vec3(0.01));
    return vec4(mix(straight, light, shadingDebug_ToneMappingSwitch), 1);
}
#endif
