A picture as it is, whatever the light.

@tag RenderType Opaque
@pass unlit
@include Scene/Unlit.glsl
@include Scene/Light.glsl

void main()
{
    result = Show(ToLight((texture(_MainTex, texturePlace) * tint).rgb), place);
}
