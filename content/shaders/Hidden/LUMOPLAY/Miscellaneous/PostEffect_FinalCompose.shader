The scene onto the screen: halo, exposure, tone curve, and a tint over all.

@property texture _MainTex black
@property texture _AuxTex black
@property float _GFinalExposure 1
@property color _FinalLerpColor 1 1 1 0
@keywords _GLinearHDRPostProcess _GApplyBloom _GExposureAdjustment _GFinalLerpColor
@pass compose
@cull off
@depthtest always
@depthwrite off
@include Hidden/LUMOPLAY/Miscellaneous/Screen.glsl

@fragment
uniform sampler2D _MainTex;
uniform sampler2D _AuxTex;
uniform float _GFinalExposure;
uniform vec4 _FinalLerpColor;
uniform vec4 _GToneMappingParams;

void main()
{
    vec3 light = texture(_MainTex, texturePlace).rgb;
#ifdef _GApplyBloom
    light += texture(_AuxTex, texturePlace).rgb;
#endif
#ifdef _GExposureAdjustment
    light *= _GFinalExposure;
#endif
#ifdef _GLinearHDRPostProcess
    light = sqrt(clamp(light / (light * _GToneMappingParams.z + _GToneMappingParams.w), 0.0, 1.0));
#endif
#ifdef _GFinalLerpColor
    light = mix(light, _FinalLerpColor.rgb, _FinalLerpColor.a);
#endif
    result = vec4(light, 1);
}
