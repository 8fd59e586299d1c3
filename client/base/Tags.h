/*
 * Gives each tag text one spelling in the code, so that a misspelt tag fails to compile instead of
 * matching nothing. Renaming a member is free, but its text has to agree letter for letter with
 * the tag that the scene's objects carry. The constants are plain character pointers: == between
 * two of them compares addresses, so compare them as std::string_view or std::string.
 */
#pragma once

namespace Client
{

/// What objects of scenes are tagged with.
struct Tags
{
    // Actors, by camp.
    static constexpr const char* Boss = "Boss";
    static constexpr const char* Player = "Player";
    static constexpr const char* Hostage = "Hostage";
    static constexpr const char* Alliance = "Alliance";
    static constexpr const char* Enemy = "Enemy";
    static constexpr const char* Summon = "Summon";
    static constexpr const char* Npc = "Npc";
    // Places of a formation, by row.
    static constexpr const char* FrontRow = "FrontRow";
    static constexpr const char* MiddleRow = "MiddleRow";
    // A text of its own: a comparison with MiddleRow does not cover the A and B places.
    static constexpr const char* MiddleRowA = "MiddleRowA";
    static constexpr const char* MiddleRowB = "MiddleRowB";
    static constexpr const char* BackRow = "BackRow";
    // The rest of a scene.
    static constexpr const char* Input = "Input";
    static constexpr const char* RTPointLight = "RTPointLight";
    static constexpr const char* RTDirLight = "RTDirLight";
    static constexpr const char* RTSpotLight = "RTSpotLight";
    static constexpr const char* Decal = "Decal";
    static constexpr const char* ReflectionProbe = "ReflectionProbe";
    static constexpr const char* SceneRenderingController = "SceneRenderingController";
    static constexpr const char* TeamLight = "TeamLight";
    static constexpr const char* DynamicRTDirLight = "DynamicRTDirLight";
    static constexpr const char* StaticRTDirLight = "StaticRTDirLight";
};

} // namespace Client
