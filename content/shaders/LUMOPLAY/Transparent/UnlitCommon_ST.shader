The same, only where a clipping rectangle was marked.

@queue 3000
@tag RenderType Transparent
@pass unlit
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha zero one
@stencil 1 equal
@include Scene/Unlit.glsl
@include Scene/Light.glsl

void main()
{
    vec4 shown = texture(_MainTex, texturePlace) * tint;
    result = Show(ToLight(shown.rgb), place, shown.a);
}
