The flash of a blow: light added in front of the body that it comes from, and behind whoever stands nearer.

@property texture _MainTex white
@property color _Color 1 1 1 1
@property float _EmissionGain 1
@queue 3100
@tag RenderType Transparent
@pass front
@cull off
@depthwrite off
@blend srcalpha one zero one

@common
varying vec3 place;
varying vec2 texturePlace;
varying vec4 tint;

@vertex
uniform vec4 _Color;

void main()
{
    const float bodyRadius = 1.2;
    vec4 world = objectToWorld * vec4(position, 1);
    vec4 nearer = worldToClip * vec4(world.xyz + normalize(cameraPosition.xyz - world.xyz) * bodyRadius, 1);
    place = world.xyz;
    texturePlace = uv;
    tint = color * _Color;
    gl_Position = worldToClip * world;
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
}

@fragment
uniform sampler2D _MainTex;
uniform float _EmissionGain;
@include Scene/Light.glsl

void main()
{
    vec4 glow = texture(_MainTex, texturePlace) * tint;
    result = vec4(ToScreen(ToLight(glow.rgb) * _EmissionGain * (1.0 - GetFog(place))), glow.a);
}
