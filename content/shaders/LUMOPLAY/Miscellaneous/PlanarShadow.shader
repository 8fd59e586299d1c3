A body's outline on the ground, cast along the light into a mask: strong at its feet, gone at its shadow's length.

@property vector _World2Receiver 0 1 0 0
@property vector _StandPos 0 0 0 1
@property float _PlanarShadowIntensity 0.125
@property float ____SrcBlendRGB 1
@property float ____DstBlendRGB 1
@property float ____SrcBlendAlpha 0
@property float ____DstBlendAlpha 1
@keywords _GOutputToAlphaChannel
@pass cast
@depthtest always
@depthwrite off
@blend [____SrcBlendRGB] [____DstBlendRGB] [____SrcBlendAlpha] [____DstBlendAlpha]

@common
varying vec3 place;

@vertex
uniform vec4 _World2Receiver; // w: the ground's height, negative
uniform vec4 _GPrimaryLightDirection;

// Shins are too thin for the mask. They count as standing on the ground, or the shadow would begin beside the feet.
const float Shin = 0.5;

void main()
{
    place = (objectToWorld * vec4(position, 1)).xyz;
    float above = max(place.y + _World2Receiver.w, 0.0);
    place.y -= above;
    place.xz -= _GPrimaryLightDirection.xz * (max(above - Shin, 0.0) / max(_GPrimaryLightDirection.y, 0.02));
    gl_Position = worldToClip * vec4(place, 1);
}

@fragment
uniform vec4 _StandPos; // w: one over the shadow's length
uniform float _PlanarShadowIntensity;

void main()
{
    float far = clamp(distance(place.xz, _StandPos.xz) * _StandPos.w, 0.0, 1.0);
    float shadow = _PlanarShadowIntensity * (1.0 - far);
#ifdef _GOutputToAlphaChannel
    result = vec4(0, 0, 0, shadow);
#else
    result = vec4(shadow, 0, 0, 0);
#endif
}
