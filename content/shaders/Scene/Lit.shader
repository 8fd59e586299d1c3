Solid things that stand still.

@tag RenderType Opaque
@pass lit
@include Scene/Lit.glsl
