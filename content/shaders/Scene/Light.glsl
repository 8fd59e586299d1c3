@keywords _GLinearInputLinearOutput _GLinearInputLinearOutputWithDepth _GLinearInputGammaOutput _GGammaInputGammaOutput
@keywords _GShadingDebug
@keywords _GPrimaryDirSpecSecondaryPointSpec _GPrimaryDirSpecSecondaryDirSpec _GApplyOSDUIAmbientColor
// The one way of light and fog to a surface. A pass that draws what moves says DYNAMIC_OBJECT.
uniform vec4 _GPrimaryLightDirection;
uniform vec4 _GSecondaryLightPos; // a direction, or a place and one over its reach
#ifdef DYNAMIC_OBJECT
uniform vec4 _GPrimaryLightColorForDynamicObj;
uniform vec4 _GSecondaryLightColorForDynamicObj;
#define PRIMARY_COLOR _GPrimaryLightColorForDynamicObj.rgb
#define SECONDARY_COLOR _GSecondaryLightColorForDynamicObj.rgb
#else
uniform vec4 _GPrimaryLightColorForStaticObj;
uniform vec4 _GSecondaryLightColorForStaticObj;
#define PRIMARY_COLOR _GPrimaryLightColorForStaticObj.rgb
#define SECONDARY_COLOR _GSecondaryLightColorForStaticObj.rgb
#endif
uniform vec4 _GOSDUIAmbientColor;
uniform vec4 _GToneMappingParams; // exposure, white, and the curve's B and C

// Light adds up in its own scale, in which colours are squared. Safe mode does without.
vec3 ToLight(vec3 shown)
{
#ifdef _GGammaInputGammaOutput
    return shown;
#else
    return shown * shown;
#endif
}

// All light that falls on a surface. Colours of the screen do not add up: safe mode keeps the sum within them.
vec3 Gather(vec3 sum)
{
#ifdef _GGammaInputGammaOutput
    return sum * 1.25 / (sum + 0.6);
#else
    return sum;
#endif
}

struct Lamp
{
    vec3 direction; // towards it
    vec3 color;
};

Lamp GetPrimary()
{
    return Lamp(_GPrimaryLightDirection.xyz, PRIMARY_COLOR);
}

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

// The air shines around the sun.
vec3 GetGlow(Lamp sun, vec3 direction)
{
    float around = max(dot(direction, sun.direction), 0.0);
    around *= around;
    around *= around;
    around *= around * around;
    return sun.color * around * around * 0.12;
}

// From all around: the sky gives more than the ground.
vec3 GetAmbient(vec3 normal)
{
#ifdef _GApplyOSDUIAmbientColor
    vec3 around = _GOSDUIAmbientColor.rgb;
#else
    vec3 around = ambientLight.rgb;
#endif
    return ToLight(around) * mix(0.55, 1.25, normal.y * 0.5 + 0.5);
}

// Along the view. What covers much of the screen finds it at its corners: it is right between them too.
float GetDistance(vec3 place)
{
    return (worldToView * vec4(place, 1)).z;
}

float GetFog(float distance)
{
    return clamp((distance - fogRange.x) * fogRange.z, 0.0, 1.0) * fogRange.w;
}

float GetFog(vec3 place)
{
    return GetFog(GetDistance(place));
}

// The exposure, and what the screen needs, by the frame's mode.
vec3 ToScreen(vec3 light)
{
#if defined(_GLinearInputLinearOutput) || defined(_GLinearInputLinearOutputWithDepth)
    return max(light, vec3(0)) * _GToneMappingParams.x;
#elif defined(_GLinearInputGammaOutput)
    light = max(light, vec3(0)) * _GToneMappingParams.x;
    return sqrt(light / (light * _GToneMappingParams.z + _GToneMappingParams.w));
#elif defined(_GGammaInputGammaOutput)
    return light;
#else
    return sqrt(max(light, vec3(0)));
#endif
}

// The last line of every shader of the scene. Solid things leave how far they are, for what is laid over them softly.
vec4 Show(vec3 light, float distance, float alpha)
{
    return vec4(ToScreen(mix(light, ToLight(fogColor.rgb), GetFog(distance))), alpha);
}

vec4 Show(vec3 light, float distance)
{
#ifdef _GLinearInputLinearOutputWithDepth
    return Show(light, distance, distance);
#else
    return Show(light, distance, 1.0);
#endif
}

vec4 Show(vec3 light, vec3 place, float alpha)
{
    return Show(light, GetDistance(place), alpha);
}

vec4 Show(vec3 light, vec3 place)
{
    return Show(light, GetDistance(place));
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
