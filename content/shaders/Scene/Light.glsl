@keywords _GLinearInputLinearOutput _GLinearInputLinearOutputWithDepth _GLinearInputGammaOutput _GGammaInputGammaOutput
@keywords _GApplyOSDUIAmbientColor
// The one way of light and fog to a surface. A pass that draws what moves says DYNAMIC_OBJECT.
uniform vec4 _GPrimaryLightDirection;
#ifdef DYNAMIC_OBJECT
uniform vec4 _GPrimaryLightColorForDynamicObj;
#define PRIMARY_COLOR _GPrimaryLightColorForDynamicObj.rgb
#else
uniform vec4 _GPrimaryLightColorForStaticObj;
#define PRIMARY_COLOR _GPrimaryLightColorForStaticObj.rgb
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
