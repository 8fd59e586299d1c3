Fighters whose skin, cloth and steel take the light as they do.

@property texture _DiffuseColorMap white
@property texture _SpecularColorMap white
@property texture _NGMixMap flat
@pass body DYNAMIC_OBJECT
@include Fighters/Body.glsl
