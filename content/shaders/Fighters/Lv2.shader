Fighters with a highlight.

@property texture _MainTex white
@property texture _BumpMap flat
@property texture _GlossMap white
@pass body DYNAMIC_OBJECT LEGACY _GEmuLv2
@include Fighters/Body.glsl
