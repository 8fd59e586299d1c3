All widgets of a panel: a corner's z says which of eight textures it takes, so that most panels are one draw call.

@property texture _Texture0 white
@property texture _Texture1 white
@property texture _Texture2 white
@property texture _Texture3 white
@property texture _Texture4 white
@property texture _Texture5 white
@property texture _Texture6 white
@property texture _Texture7 white
@queue 3000
@tag RenderType Transparent
@pass panel
@cull off
@depthtest always
@depthwrite off
@blend srcalpha 1-srcalpha one 1-srcalpha

@common
varying vec2 texturePlace;
varying vec4 tint;
flat varying int number;

@vertex
void main()
{
    texturePlace = uv;
    tint = color;
    number = int(position.z + 0.5);
    gl_Position = worldToClip * (objectToWorld * vec4(position.xy, 0, 1));
}

@fragment
uniform sampler2D _Texture0;
uniform sampler2D _Texture1;
uniform sampler2D _Texture2;
uniform sampler2D _Texture3;
uniform sampler2D _Texture4;
uniform sampler2D _Texture5;
uniform sampler2D _Texture6;
uniform sampler2D _Texture7;

void main()
{
    vec4 texel;
    switch (number)
    {
    case 0:
        texel = texture(_Texture0, texturePlace);
        break;
    case 1:
        texel = texture(_Texture1, texturePlace);
        break;
    case 2:
        texel = texture(_Texture2, texturePlace);
        break;
    case 3:
        texel = texture(_Texture3, texturePlace);
        break;
    case 4:
        texel = texture(_Texture4, texturePlace);
        break;
    case 5:
        texel = texture(_Texture5, texturePlace);
        break;
    case 6:
        texel = texture(_Texture6, texturePlace);
        break;
    default:
        texel = texture(_Texture7, texturePlace);
        break;
    }
    result = texel * tint;
}
