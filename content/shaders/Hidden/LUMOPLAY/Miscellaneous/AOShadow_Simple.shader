A dark disc under a body.

@queue 2600
@pass disc
@cull off
@depthwrite off
@depthoffset -4
@blend dstcolor zero zero one

@common
varying vec2 place;

@vertex
void main()
{
    place = uv;
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}

@fragment
@include Scene/Light.glsl

void main()
{
    float share = clamp(1.0 - length(place) * 2.0, 0.0, 1.0);
    result = vec4(ToLight(vec3(1.0 - 0.5 * share * share * (3.0 - 2.0 * share))), 1);
}
