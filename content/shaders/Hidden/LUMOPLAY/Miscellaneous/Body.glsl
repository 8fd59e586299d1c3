// A body in one colour.
@vertex
void main()
{
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}

@fragment
uniform vec4 _TintColor;

void main()
{
    result = _TintColor;
}
