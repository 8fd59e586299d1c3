The outline of a body that glows. The alpha is left to the shadows that share the target.

@property color _TintColor 1 0 0 1
@colormask rgb
@pass silhouette
@include Hidden/LUMOPLAY/Miscellaneous/Body.glsl
