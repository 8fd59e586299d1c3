Still or running water: it mirrors what stands on it and shows the ground where it is shallow.

@property texture _MainTex white
@property color _Color 0.16 0.36 0.46 0.9
@property color _FoamColor 0.85 0.93 0.95 1
@property float _Ripples 0.02
@keywords _GForcePlanarReflectionOff _GForceSimpleShading _GShadingTier2
@queue 2600
@tag RenderType Water
@pass water
@depthwrite off
@blend srcalpha 1-srcalpha zero one

@common
varying vec3 place;

@vertex
void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    place = world.xyz;
    gl_Position = worldToClip * world;
}

@fragment
@include Scene/Light.glsl
uniform vec4 _Color;
uniform vec4 _FoamColor;
uniform float _Ripples;
uniform sampler2D _GReflectionMap;
uniform sampler2D _GDepthMap;

// How deep the water is, along the view. Frames without a depth map have none that is shallow.
float GetDepth(vec2 screen)
{
    float depth = texture(_GDepthMap, screen).r * 2.0 - 1.0;
    float behind = 2.0 * clipRange.x * clipRange.y / (clipRange.y + clipRange.x - depth * (clipRange.y - clipRange.x));
    return behind - (worldToView * vec4(place, 1)).z;
}

// Haze as the screen would lay it over: as thick in every mode.
vec3 Haze(vec3 light, float part)
{
#ifdef _GGammaInputGammaOutput
    return mix(light, fogColor.rgb, part);
#else
    return ToLight(mix(sqrt(max(light, vec3(0))), fogColor.rgb, part));
#endif
}

// Crests wander, or they would cross in a grid; those that are finer than the picture lie flat, or they would shimmer.
vec2 GetWave()
{
    float fine = length(fwidth(place.xz));
    vec2 at = place.xz + 2.6 * vec2(sin(place.z * 0.31 + time.x * 0.4), sin(place.x * 0.23 - time.x * 0.3))
        + 7.0 * vec2(sin(place.z * 0.071 + place.x * 0.03), cos(place.x * 0.057 - place.z * 0.041));
    vec2 swell = vec2(sin(at.x * 0.31 + at.y * 0.47 + time.x * 0.7), cos(at.y * 0.38 - at.x * 0.21 + time.x * 0.6));
    vec2 waves = vec2(sin(at.x * 1.7 + at.y * 0.9 + time.x * 1.3), cos(at.y * 1.9 - at.x * 0.7 + time.x * 1.1));
    vec2 ripples = vec2(sin(at.y * 4.3 + at.x * 1.3 + time.x * 2.1), cos(at.x * 3.7 - at.y * 1.1 - time.x * 1.7));
    return swell * 0.6 * clamp(1.6 - fine * 0.5, 0.0, 1.0) + waves * 0.5 * clamp(1.6 - fine * 2.0, 0.0, 1.0)
        + ripples * 0.5 * clamp(1.6 - fine * 4.3, 0.0, 1.0);
}

void main()
{
    vec2 screen = gl_FragCoord.xy * targetSize.zw;
    vec2 wave = GetWave();
    vec3 out_ = normalize(vec3(wave.x * _Ripples * 2.0, 1, wave.y * _Ripples * 2.0));
    vec3 toEye = normalize(cameraPosition.xyz - place);
    float grazing = pow(1.0 - max(dot(out_, toEye), 0.0), 3.0);
    Lamp sun = GetPrimary();
    vec3 light = ToLight(_Color.rgb) * (GetAmbient(out_) + sun.color * max(sun.direction.y, 0.0));
#if defined(_GForcePlanarReflectionOff) || defined(_GForceSimpleShading)
    light = Haze(light, grazing * 0.6);
#else
    light = mix(light, texture(_GReflectionMap, screen + wave * _Ripples).rgb, 0.2 + grazing * 0.7);
#endif
    light += sun.color * pow(max(dot(out_, normalize(sun.direction + toEye)), 0.0), 300.0) * 2.0;
    float deep = GetDepth(screen);
    // The colour's alpha says how much: against a cliff foam is but a bright line, and 0 leaves it out.
    float foam = (1.0 - clamp(deep * 2.5 + wave.x * 0.25, 0.0, 1.0)) * _FoamColor.a;
    light = mix(light, ToLight(_FoamColor.rgb) * (GetAmbient(out_) + sun.color), foam);
    // Far out, where nothing but haze is left, it shines as the sky above it does.
    vec3 haze = ToLight(fogColor.rgb) + GetGlow(sun, -toEye);
    result = vec4(ToScreen(mix(light, haze, GetFog(place))), mix(_Color.a * clamp(deep + 0.35, 0.0, 1.0), 0.8, foam));
}
