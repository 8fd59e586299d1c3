Fire, sparks, beams: light added to what is behind them.

@property texture _MainTex white
@property color _Color 1 1 1 1
@queue 3000
@tag RenderType Transparent
@pass add
@cull off
@depthwrite off
@blend srcalpha one zero one
@include Scene/Unlit.glsl
