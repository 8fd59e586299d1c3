Hardly there: an outline as of glass. Its own far side does not show through it.

@property color _TintColor 0.7 0.85 1 0.5
@queue 2950
@tag RenderType Transparent
@pass depth
@colormask none
@pass glass
@depthwrite off
@blend srcalpha 1-srcalpha zero one

@common
varying vec3 place;
varying vec3 way;

@vertex
void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    place = world.xyz;
    way = normalToWorld * normal;
    gl_Position = worldToClip * world;
}

@fragment
@include Scene/Light.glsl
uniform vec4 _TintColor;

void main()
{
    float grazing = 1.0 - max(dot(normalize(way), normalize(cameraPosition.xyz - place)), 0.0);
    result = Show(ToLight(_TintColor.rgb), place, _TintColor.a * (0.15 + 0.85 * grazing * grazing));
}
