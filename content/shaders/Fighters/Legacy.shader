Lv1, Lv2 and Lv3 in one, for looks that any of them can put on: keywords say which it is.

@property texture _MainTex white
@property texture _BumpMap flat
@property texture _GlossMap white
@keywords _GEmuLv1 _GEmuLv2
@pass body DYNAMIC_OBJECT LEGACY
@include Fighters/Body.glsl
