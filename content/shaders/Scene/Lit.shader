Solid things in the main light, with a soft light from all around.

@property texture _MainTex white
@property color _Color 1 1 1 1
@property color _EmissionColor 0 0 0 0
@property float _Gloss 0.3
@tag RenderType Opaque
@pass lit

@common
varying vec3 place;
varying vec3 way;
varying vec2 texturePlace;
varying vec4 tint;

@vertex
uniform vec4 _MainTex_ST;

void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    place = world.xyz;
    way = transpose(inverse(mat3(objectToWorld))) * normal;
    texturePlace = uv * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = color;
    gl_Position = worldToClip * world;
}

@fragment
@include Scene/Light.glsl
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform vec4 _EmissionColor;
uniform float _Gloss;

void main()
{
    vec3 surface = ToLight((texture(_MainTex, texturePlace) * _Color * tint).rgb);
    vec3 out_ = normalize(way);
    vec3 toEye = normalize(cameraPosition.xyz - place);
    vec3 toLight = mainLightDirection.xyz;

    // The upper half of the surroundings is brighter than the ground.
    vec3 around = ToLight(ambientLight.rgb) * mix(0.55, 1.25, out_.y * 0.5 + 0.5);
    float direct = max(dot(out_, toLight), 0.0);
    float shine = pow(max(dot(out_, normalize(toLight + toEye)), 0.0), mix(8.0, 120.0, _Gloss)) * _Gloss * direct;
    float edge = pow(1.0 - max(dot(out_, toEye), 0.0), 4.0) * 0.25;

    vec3 light = surface * (around + mainLightColor.rgb * direct) + mainLightColor.rgb * shine + around * edge;
    result = vec4(ToScreen(AddFog(light + ToLight(_EmissionColor.rgb), place)), 1);
}
