What glows now, calmed by what glowed before. The past is held within what is around the pixel now, or it would stay for
seconds.

@property texture _MainTex black
@property texture _PrevTex black
@property float _FeedbackMin 0.99
@property float _FeedbackMax 1
@pass mix
@cull off
@depthtest always
@depthwrite off
@include Hidden/LUMOPLAY/Miscellaneous/Screen.glsl

@fragment
uniform sampler2D _MainTex;
uniform sampler2D _PrevTex;
uniform vec4 _MainTex_TexelSize;
uniform float _FeedbackMin;
uniform float _FeedbackMax;

void main()
{
    vec3 now = texture(_MainTex, texturePlace).rgb;
    vec3 least = now;
    vec3 most = now;
    for (int i = 0; i < 9; ++i)
    {
        vec3 near = texture(_MainTex, texturePlace + vec2(i % 3 - 1, i / 3 - 1) * _MainTex_TexelSize.xy).rgb;
        least = min(least, near);
        most = max(most, near);
    }
    vec3 before = texture(_PrevTex, texturePlace).rgb;
    vec3 held = clamp(before, least, most);
    // The less the past had to be held, the more it counts.
    vec3 off = abs(before - held) / max(most, vec3(0.0001));
    float feedback = mix(_FeedbackMax, _FeedbackMin, clamp(max(off.r, max(off.g, off.b)), 0.0, 1.0));
    result = vec4(mix(now, held, feedback), 1);
}
