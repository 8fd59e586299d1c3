The steps of the halo: what is brighter than the threshold, halves of halves of it, and back up.

@property texture _MainTex black
@property texture _BaseTex black
@property texture _LensDirtTex black
@property vector _BloomControl 4 0.5 0 0
@cull off
@depthtest always
@depthwrite off
@pass extract_a EXTRACT
@pass extract_a_cut EXTRACT
@pass extract_b EXTRACT
@pass extract_b_cut EXTRACT
@pass down DOWN
@pass up UP
@pass final FINAL
@pass final_with_dirt FINAL DIRT
@include Hidden/LUMOPLAY/Miscellaneous/Screen.glsl

@fragment
uniform sampler2D _MainTex;
uniform sampler2D _BaseTex;
uniform sampler2D _LensDirtTex;
uniform vec4 _MainTex_TexelSize;
uniform vec4 _BloomControl; // threshold, intensity, that of the dirt on the lens

// Four neighbours, each of which the device mixes of four again.
vec3 Around(float distance)
{
    vec4 side = _MainTex_TexelSize.xyxy * vec4(-1, -1, 1, 1) * distance;
    return (texture(_MainTex, texturePlace + side.xy).rgb + texture(_MainTex, texturePlace + side.zy).rgb
        + texture(_MainTex, texturePlace + side.xw).rgb + texture(_MainTex, texturePlace + side.zw).rgb) * 0.25;
}

void main()
{
#if defined(EXTRACT)
    vec3 light = Around(1.0);
    float most = max(light.r, max(light.g, light.b));
    light *= max(most - _BloomControl.x, 0.0) / max(most, 0.0001);
    light = min(light, vec3(64)); // one pixel of a sun must not light the whole screen
#elif defined(DOWN)
    vec3 light = Around(1.0);
#elif defined(UP)
    vec3 light = Around(1.0) + texture(_BaseTex, texturePlace).rgb;
#else
    vec3 light = Around(0.5) * _BloomControl.y;
#ifdef DIRT
    light += light * texture(_LensDirtTex, texturePlace).rgb * _BloomControl.z;
#endif
#endif
    result = vec4(light, 1);
}
