Widgets that nothing shows through: what lies below needs no mixing, and devices may leave it out.

@halvings off
@include Widgets/Widget.glsl
@blend off

void main()
{
    result = texture(_MainTex, texturePlace) * tint;
}
