From the colour of the horizon to that of the zenith, with a haze and a sun.

@property color _ZenithColor 0.2 0.38 0.66 1
@property color _HorizonColor 0.74 0.82 0.88 1
@property color _GroundColor 0.36 0.37 0.38 1
@property float _SunSize 0.03
@queue 1000
@pass sky
@cull off
@depthwrite off

@common
varying vec3 way;

@vertex
void main()
{
    way = position;
    // At the far end, whatever the camera's range.
    gl_Position = (worldToClip * (objectToWorld * vec4(position, 1))).xyww;
}

@fragment
@include Scene/Light.glsl
uniform vec4 _ZenithColor;
uniform vec4 _HorizonColor;
uniform vec4 _GroundColor;
uniform float _SunSize;

void main()
{
    vec3 direction = normalize(way);
    float height = direction.y;
    // Blended as colours of the screen: safe mode shows the same sky.
    vec3 light = ToLight(height > 0.0
        ? mix(_HorizonColor.rgb, _ZenithColor.rgb, 1.0 - (1.0 - height) * (1.0 - height) * sqrt(1.0 - height))
        : mix(_HorizonColor.rgb, _GroundColor.rgb, clamp(-height * 6.0, 0.0, 1.0)));
    Lamp sun = GetPrimary();
    float toSun = max(dot(direction, sun.direction), 0.0);
    light += GetGlow(sun, direction) + sun.color * smoothstep(1.0 - _SunSize * _SunSize, 1.0, toSun);
    result = vec4(ToScreen(light), 1);
}
