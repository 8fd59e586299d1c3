Widgets that show their picture at more than half its size, as nearly all do.

@halvings off
@include Widgets/Widget.glsl

void main()
{
    result = texture(_MainTex, texturePlace) * tint;
}
