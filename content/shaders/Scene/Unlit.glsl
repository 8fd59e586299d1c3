@common
varying vec2 texturePlace;
varying vec4 tint;

@vertex
uniform vec4 _MainTex_ST;
uniform vec4 _Color;

void main()
{
    texturePlace = uv * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = color * _Color;
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}

@fragment
uniform sampler2D _MainTex;

void main()
{
    result = texture(_MainTex, texturePlace) * tint;
}
