// Light adds up in its own scale: colours are squared on their way in and take the root on their way to the screen.
vec3 ToLight(vec3 shown)
{
    return shown * shown;
}

vec3 ToScreen(vec3 light)
{
    return sqrt(max(light, vec3(0)));
}

vec3 AddFog(vec3 light, vec3 place)
{
    float distance = (worldToView * vec4(place, 1)).z;
    float share = clamp((distance - fogRange.x) * fogRange.z, 0.0, 1.0) * fogRange.w;
    return mix(light, ToLight(fogColor.rgb), share);
}
