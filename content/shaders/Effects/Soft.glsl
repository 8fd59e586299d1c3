@include Scene/Light.glsl
@keywords _GForceSoftParticlesOFF
uniform sampler2D _GDepthMap;

// Where the frame knows how far things are, smoke fades as it meets them.
float GetSoftness(vec3 place)
{
#if defined(_GLinearInputLinearOutputWithDepth) && !defined(_GForceSoftParticlesOFF)
    const float thickness = 0.5;
    float depth = texture(_GDepthMap, gl_FragCoord.xy * targetSize.zw).r * 2.0 - 1.0;
    float behind = 2.0 * clipRange.x * clipRange.y / (clipRange.y + clipRange.x - depth * (clipRange.y - clipRange.x));
    return clamp((behind - (worldToView * vec4(place, 1)).z) / thickness, 0.0, 1.0);
#else
    return 1.0;
#endif
}
