Large widgets of one colour, for which a texture would only take time.

@include Widgets/Widget.glsl

void main()
{
    result = tint;
}
