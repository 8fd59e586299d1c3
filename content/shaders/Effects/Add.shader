Fire, sparks, beams: light added to what is behind them. Above a gain of 1 it may glow.

@property float _EmissionGain 1
@queue 3000
@tag RenderType Transparent
@pass add
@cull off
@depthwrite off
@blend srcalpha one zero one
@include Scene/Unlit.glsl
@include Effects/Soft.glsl
uniform float _EmissionGain;

void main()
{
    vec4 glow = texture(_MainTex, texturePlace) * tint;
    vec3 light = ToLight(glow.rgb) * _EmissionGain * (1.0 - GetFog(place));
    result = vec4(ToScreen(light), glow.a * GetSoftness(place));
}
