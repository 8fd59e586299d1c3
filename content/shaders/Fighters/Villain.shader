A shadow of itself, over which a dark fire runs, whatever the scene's light.

@property texture _DiffuseColorMap white
@property color _TintColor 1 0.3 0.6 1
@property texture _EffectMap black
@property float _UVScale 1
@property float _TimeSpeed 0.5
@tag RenderType Opaque
@pass body

@common
varying vec3 place;
varying vec3 way;
varying vec3 spot;
varying vec2 texturePlace;
varying vec4 tint;

@vertex
void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    place = world.xyz;
    way = normalToWorld * normal;
    spot = position;
    texturePlace = uv;
    tint = color;
    gl_Position = worldToClip * world;
}

@fragment
@include Scene/Light.glsl
uniform sampler2D _DiffuseColorMap;
uniform vec4 _TintColor;
uniform sampler2D _EffectMap;
uniform float _UVScale;
uniform float _TimeSpeed;

void main()
{
    vec3 out_ = normalize(way);
    float grazing = 1.0 - max(dot(out_, normalize(cameraPosition.xyz - place)), 0.0);
    vec3 surface = ToLight(tint.rgb * texture(_DiffuseColorMap, texturePlace).rgb);
    vec3 light = surface * (0.08 + 0.14 * (out_.y * 0.5 + 0.5));
    vec2 fire = vec2(spot.x + spot.z, spot.y) * _UVScale;
    float burning = texture(_EffectMap, fire - vec2(0, time.x * _TimeSpeed)).r
        * texture(_EffectMap, fire * 0.6 + vec2(time.x * _TimeSpeed * 0.3, -time.x * _TimeSpeed * 0.5)).r;
    light += ToLight(_TintColor.rgb) * (burning * burning * 2.5 + grazing * grazing * 0.4) * _TintColor.a;
    result = Show(light, place);
}
