Smoke, leaves, trails: laid over what is behind them.

@property texture _MainTex white
@property color _Color 1 1 1 1
@queue 3000
@tag RenderType Transparent
@pass blend
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha one 1-srcalpha
@include Scene/Unlit.glsl
