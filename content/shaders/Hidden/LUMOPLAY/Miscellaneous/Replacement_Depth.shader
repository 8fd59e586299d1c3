How far things are, and nothing else.

@property texture _MainTex white
@colormask none
@tag RenderType Opaque
@pass opaque
@subshader
@colormask none
@tag RenderType TransparentCutout
@pass cutout CUTOUT

@common
varying vec2 texturePlace;

@vertex
void main()
{
    texturePlace = uv;
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}

@fragment
uniform sampler2D _MainTex;

void main()
{
#ifdef CUTOUT
    if (texture(_MainTex, texturePlace).a < 0.5)
    {
        discard;
    }
#endif
    result = vec4(0);
}
