What fighters stand on. Drawn after them, it isn't painted where they cover it. Marks know it by its stencil.

@property float _Mirror 0
@keywords _GForceSimpleShading _GForcePlanarReflectionOff _GForceShadowMaskOff
@tag RenderType Opaque
@queue 2450
@stencil 2 write
@pass ground GROUND
@include Scene/Lit.glsl
