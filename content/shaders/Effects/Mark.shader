Marks on the ground. A clip lets them fade by lowering the height of their node, which has none to be seen.
Where the ground rises over them, they are seen on it all the same.

@property texture _MainTex white
@property color _Color 1 1 1 1
@queue 3000
@tag RenderType Transparent
@cull off
@depthwrite off
@blend srcalpha 1-srcalpha zero one
@pass mark
@pass buried
@depthtest greater
@stencil 2 equal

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
