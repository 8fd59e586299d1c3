An invisible mask: widgets with a clipping shader show only where it was drawn.

@pass mark
@cull off
@depthtest always
@depthwrite off
@colormask none
@stencil 1 write

@vertex
void main()
{
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}

@fragment
void main()
{
    result = vec4(0);
}
