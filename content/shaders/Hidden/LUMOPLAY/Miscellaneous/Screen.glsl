// Over the whole target: the corners lie in clip space already.
@common
varying vec2 texturePlace;

@vertex
void main()
{
    texturePlace = uv;
    gl_Position = vec4(position, 1);
}
