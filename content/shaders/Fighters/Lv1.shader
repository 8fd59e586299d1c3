The simplest fighters: their light is found at the corners.

@property texture _MainTex white
@property texture _BumpMap flat
@property texture _GlossMap white
@pass body DYNAMIC_OBJECT LEGACY _GEmuLv1
@include Fighters/Body.glsl
