What marked units glow with by themselves: those whose shader has the tag RenderEffect.

@property color _EmissionColor 0 0 0 0
@property float _EmissionGain 1
@property texture _EmissionMap white
@tag RenderEffect Glow
@pass glow

@common
varying vec2 texturePlace;

@vertex
void main()
{
    texturePlace = uv;
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}

@fragment
uniform vec4 _EmissionColor;
uniform float _EmissionGain;
uniform sampler2D _EmissionMap;

void main()
{
    vec3 glow = _EmissionColor.rgb * texture(_EmissionMap, texturePlace).rgb;
    result = vec4(glow * glow * _EmissionGain, 1);
}
