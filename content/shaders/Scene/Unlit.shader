A picture as it is, whatever the light.

@property texture _MainTex white
@property color _Color 1 1 1 1
@tag RenderType Opaque
@pass unlit
@include Scene/Unlit.glsl
