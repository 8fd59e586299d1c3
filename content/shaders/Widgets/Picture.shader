Widgets and letters: a texture in the corners' colours, without depth. Letters come from textures of alpha only.

@queue 3000
@tag RenderType Transparent
@pass picture
@cull off
@depthtest always
@depthwrite off
@blend srcalpha 1-srcalpha one 1-srcalpha
@include Scene/Unlit.glsl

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
