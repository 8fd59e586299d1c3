Smoke, leaves, trails: laid over what is behind them.

@queue 3000
@tag RenderType Transparent
@pass blend
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha zero one
@include Scene/Unlit.glsl
@include Effects/Soft.glsl

void main()
{
    vec4 shown = texture(_MainTex, texturePlace) * tint;
    result = Show(ToLight(shown.rgb), place, shown.a * GetSoftness(place));
}
