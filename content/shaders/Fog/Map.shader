The fog over the secret area: as thick as the grid says, with clouds that drift. The map hangs below its place, to the right.

@property texture _MainTex white
@property color _Color 0 0 0 1
@queue 3000
@tag RenderType Transparent
@pass fog
@cull off
@depthtest always
@depthwrite off
@blend srcalpha 1-srcalpha one 1-srcalpha

@common
varying vec2 place;
varying float opacity; // of the panel, as it comes and goes

@vertex
uniform vec4 _LevelWorldPosDelta; // how far the map has moved, and where it is
uniform vec4 _FOW_SpecialParams;  // its size

void main()
{
    vec4 world = objectToWorld * vec4(position.xy, 0, 1);
    place = (world.xy - _LevelWorldPosDelta.zw) / max(_FOW_SpecialParams.xy, vec2(0.0001)) + vec2(0, 1);
    opacity = color.a;
    gl_Position = worldToClip * world;
}

@fragment
uniform sampler2D _FogOfWar;
uniform sampler2D _MainTex;
uniform vec4 _Color;

void main()
{
    float clouds = texture(_MainTex, place * vec2(4, 2.2) + vec2(time.x * 0.011, time.x * 0.004)).r *
                   texture(_MainTex, place * vec2(7, 4) - vec2(time.x * 0.007, 0)).r;
    float clear = texture(_FogOfWar, place).g;
    float thickness = 1.0 - smoothstep(0.1, 0.9, clear + (clouds - 0.55) * 0.25 * (1.0 - clear));
    result = vec4(_Color.rgb * (0.55 + clouds * 1.3), thickness * _Color.a * opacity);
}
