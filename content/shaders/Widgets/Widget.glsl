// Widgets and letters: a texture in the corners' colours, without depth. Letters come from textures of alpha only.
@queue 3000
@tag RenderType Transparent
@pass picture
@cull off
@depthtest always
@depthwrite off
@blend srcalpha 1-srcalpha one 1-srcalpha
@include Scene/Unlit.glsl
