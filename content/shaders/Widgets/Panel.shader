All widgets of a panel: a corner's z says which of eight textures it takes, so that most panels are one draw call.
A keyword says how many there are: many devices read all that could be meant, for every pixel.

@property texture _Texture0 white
@property texture _Texture1 white
@property texture _Texture2 white
@property texture _Texture3 white
@property texture _Texture4 white
@property texture _Texture5 white
@property texture _Texture6 white
@property texture _Texture7 white
@keywords TEXTURES_1 TEXTURES_2 TEXTURES_3 TEXTURES_4 TEXTURES_5 TEXTURES_6 TEXTURES_7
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

#if defined(TEXTURES_1)
#define COUNT 1
#elif defined(TEXTURES_2)
#define COUNT 2
#elif defined(TEXTURES_3)
#define COUNT 3
#elif defined(TEXTURES_4)
#define COUNT 4
#elif defined(TEXTURES_5)
#define COUNT 5
#elif defined(TEXTURES_6)
#define COUNT 6
#elif defined(TEXTURES_7)
#define COUNT 7
#else
#define COUNT 8
#endif

void main()
{
    vec4 texel;
    switch (number)
    {
#if COUNT > 1
    case 1:
        texel = texture(_Texture1, texturePlace);
        break;
#endif
#if COUNT > 2
    case 2:
        texel = texture(_Texture2, texturePlace);
        break;
#endif
#if COUNT > 3
    case 3:
        texel = texture(_Texture3, texturePlace);
        break;
#endif
#if COUNT > 4
    case 4:
        texel = texture(_Texture4, texturePlace);
        break;
#endif
#if COUNT > 5
    case 5:
        texel = texture(_Texture5, texturePlace);
        break;
#endif
#if COUNT > 6
    case 6:
        texel = texture(_Texture6, texturePlace);
        break;
#endif
#if COUNT > 7
    case 7:
        texel = texture(_Texture7, texturePlace);
        break;
#endif
    default:
        texel = texture(_Texture0, texturePlace);
        break;
    }
    result = texel * tint;
}
