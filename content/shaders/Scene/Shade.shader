Soft shadows that lie on the ground: what is below is darkened by the corners' colours.

@queue 2501
@tag RenderType Transparent
@pass shade
@cull off
@depthwrite off
@depthoffset -6
@blend dstcolor zero zero one

@common
@include Scene/Light.glsl
varying float away;
varying vec3 shade;

@vertex
void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    away = GetDistance(world.xyz);
    shade = color.rgb;
    gl_Position = worldToClip * world;
}

@fragment
void main()
{
    result = vec4(mix(ToLight(shade), vec3(1), GetFog(away)), 1);
}
