Marks on the ground. A clip lets them fade by lowering the height of their node, which has none to be seen.

@property texture _MainTex white
@property color _Color 1 1 1 1
@queue 3000
@tag RenderType Transparent
@pass mark
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha zero one

@common
@include Scene/Light.glsl
varying float away;
varying vec2 texturePlace;
varying vec4 tint;

@vertex
uniform vec4 _Color;

void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    away = GetDistance(world.xyz);
    texturePlace = uv;
    tint = color * _Color;
    tint.rgb = ToLight(tint.rgb);
    tint.a *= min(length(objectToWorld[1].xyz), 1.0);
    gl_Position = worldToClip * world;
}

@fragment
uniform sampler2D _MainTex;

void main()
{
    vec4 shown = texture(_MainTex, texturePlace);
    result = Show(ToLight(shown.rgb) * tint.rgb, away, shown.a * tint.a);
}
