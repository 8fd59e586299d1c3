What fighters stand on.

@property float _Mirror 0
@keywords _GForceSimpleShading _GForcePlanarReflectionOff
@tag RenderType Opaque
@pass ground GROUND
@include Scene/Lit.glsl
