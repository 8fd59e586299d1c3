Softens along one way: passes come in pairs, down and across.

@property texture _MainTex black
@property float _BlurSize 1
@cull off
@depthtest always
@depthwrite off
@pass rgba_down_9 WIDE DOWN
@pass rgba_across_9 WIDE
@pass rgb_down_9 WIDE DOWN
@pass rgb_across_9 WIDE
@pass rgba_down_3 DOWN
@pass rgba_across_3
@pass rgb_down_3 DOWN
@pass rgb_across_3
@pass r_down_3 DOWN
@pass r_across_3
@pass a_down_3 DOWN FROM_ALPHA
@pass a_across_3 FROM_ALPHA
@include Hidden/LUMOPLAY/Miscellaneous/Screen.glsl

@fragment
uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
uniform float _BlurSize;

void main()
{
#ifdef DOWN
    vec2 way = vec2(0, _MainTex_TexelSize.y) * _BlurSize;
#else
    vec2 way = vec2(_MainTex_TexelSize.x, 0) * _BlurSize;
#endif
#ifdef WIDE
    const float shares[5] = float[5](0.2270, 0.1946, 0.1216, 0.0541, 0.0162);
    const int reach = 4;
#else
    const float shares[2] = float[2](0.4, 0.3);
    const int reach = 1;
#endif
    vec4 sum = texture(_MainTex, texturePlace) * shares[0];
    for (int i = 1; i <= reach; ++i)
    {
        vec2 side = way * float(i);
        sum += (texture(_MainTex, texturePlace + side) + texture(_MainTex, texturePlace - side)) * shares[i];
    }
#ifdef FROM_ALPHA
    sum = vec4(sum.a);
#endif
    result = sum;
}
