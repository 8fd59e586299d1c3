Widgets that show their picture at half its size or less.

@include Widgets/Widget.glsl

void main()
{
    // One halving of the picture, the largest that misses none of its pixels: two that mix take twice as long.
    vec2 size = vec2(textureSize(_MainTex, 0));
    vec2 right = dFdx(texturePlace) * size;
    vec2 up = dFdy(texturePlace) * size;
    float pixels = max(dot(right, right), dot(up, up));
    float halving = step(4.0, pixels) + step(16.0, pixels) + step(64.0, pixels);
    result = textureLod(_MainTex, texturePlace, halving) * tint;
}
