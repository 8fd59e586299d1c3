@property texture _MainTex white
@property color _Color 1 1 1 1

@common
varying vec3 place;
varying vec2 texturePlace;
varying vec4 tint;

@vertex
uniform vec4 _MainTex_ST;
uniform vec4 _Color;

void main()
{
    vec4 world = objectToWorld * vec4(position, 1);
    place = world.xyz;
    texturePlace = uv * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = color * _Color;
    gl_Position = worldToClip * world;
}

@fragment
uniform sampler2D _MainTex;
