The glow of outlines, added to the scene.

@property texture _MainTex black
@pass add
@cull off
@depthtest always
@depthwrite off
@blend one one zero one
@include Hidden/LUMOPLAY/Miscellaneous/Screen.glsl

@fragment
uniform sampler2D _MainTex;

void main()
{
    vec3 glow = texture(_MainTex, texturePlace).rgb;
    result = vec4(glow * glow, 0);
}
