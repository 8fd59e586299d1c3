Marks on the ground. A clip lets them fade by lowering the height of their node, which has none to be seen.

@queue 3000
@tag RenderType Transparent
@pass mark
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha zero one
@include Scene/Unlit.glsl
@include Scene/Light.glsl

void main()
{
    vec4 shown = texture(_MainTex, texturePlace) * tint;
    result = Show(ToLight(shown.rgb), place, shown.a * min(length(objectToWorld[1].xyz), 1.0));
}
