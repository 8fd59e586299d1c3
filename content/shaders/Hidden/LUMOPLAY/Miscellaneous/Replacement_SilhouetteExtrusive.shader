A body that shows through what hides it. Its visible pixels are marked first: it must not show through itself.

@property color _TintColor 0 1 0 1
@queue 3000
@depthwrite off
@pass mark
@colormask none
@depthoffset -1
@stencil 1 write
@pass hidden GROWN
@depthtest greater
@stencil 1 notequal
@blend srcalpha 1-srcalpha zero one

@vertex
void main()
{
    vec4 place = objectToWorld * vec4(position, 1);
#ifdef GROWN
    place.xyz += normalize(mat3(objectToWorld) * normal) * 0.02;
#endif
    gl_Position = worldToClip * place;
}

@fragment
uniform vec4 _TintColor;

void main()
{
    result = vec4(_TintColor.rgb * _TintColor.rgb, _TintColor.a * 0.6);
}
