Softens the fog: a pass that shrinks, then pairs of down and across, plain ones and wide ones.

@property texture _MainTex black
@property vector _Parameter 1 -1 0 0
@cull off
@depthtest always
@depthwrite off
@pass shrink REACH=0
@pass down REACH=3 DOWN
@pass across REACH=3
@pass wide_down REACH=5 DOWN
@pass wide_across REACH=5
@include Hidden/LUMOPLAY/Miscellaneous/Screen.glsl

@fragment
uniform sampler2D _MainTex;
uniform vec4 _MainTex_TexelSize;
uniform vec4 _Parameter;

void main()
{
#ifdef DOWN
    vec2 way = vec2(0, _MainTex_TexelSize.y) * _Parameter.x;
#else
    vec2 way = vec2(_MainTex_TexelSize.x, 0) * _Parameter.x;
#endif
    vec4 sum = texture(_MainTex, texturePlace);
    float whole = 1.0;
    for (int i = 1; i <= REACH; ++i)
    {
        float share = exp(-2.0 * float(i * i) / float(REACH * REACH + 1));
        sum += (texture(_MainTex, texturePlace + way * float(i)) + texture(_MainTex, texturePlace - way * float(i))) * share;
        whole += 2.0 * share;
    }
    result = sum / whole;
}
