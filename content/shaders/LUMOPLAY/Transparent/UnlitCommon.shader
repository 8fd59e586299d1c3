Flat pictures within the scene or the interface, laid over what is behind them.

@queue 3000
@tag RenderType Transparent
@pass unlit
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha zero one
@include Scene/Unlit.glsl
@include Scene/Light.glsl

void main()
{
    vec4 shown = texture(_MainTex, texturePlace) * tint;
    result = Show(ToLight(shown.rgb), place, shown.a);
}
