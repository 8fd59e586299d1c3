Fighters with a highlight and a bump map.

@property texture _MainTex white
@property texture _BumpMap flat
@property texture _GlossMap white
@pass body DYNAMIC_OBJECT LEGACY
@include Fighters/Body.glsl
