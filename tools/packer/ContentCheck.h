#pragma once

#include "tools/packer/ContentFiles.h"
#include "tools/packer/PlotCheck.h"

namespace Engine
{
class Asset;
class Component;
class Node;
} // namespace Engine

namespace Tools
{

/// Looks content over before it is packed: builds every template and scene as the client does, so that an
/// author reads now what the client would say in mid-game, and follows what these and the tables only name.
/// Each fault is an error in the log, with its file and place.
class ContentCheck
{
public:
    ContentCheck(const ContentFiles& files, std::filesystem::path content);
    ~ContentCheck();
    ContentCheck(const ContentCheck&) = delete;

    /// How many faults there are.
    [[nodiscard]] int Run();

private:
    std::shared_ptr<Engine::Asset> Load(const std::string& name);
    void CheckSettings() const;
    void CheckShaders(const std::vector<std::string>& lines) const;
    void CheckMaterial(const ContentFiles::File& file) const;
    void CheckScene(const ContentFiles::File& file);
    void CheckNode(const Engine::Node& node, const std::string& place);
    void CheckCalls(Engine::Component& component, const std::string& place) const;
    void CheckReferences(std::vector<std::string> lines) const;

    const ContentFiles& files;
    std::filesystem::path content;
    std::map<std::string, std::shared_ptr<Engine::Asset>> loaded; // by name; null for one that is broken
    Engine::Json texts;                                           // the English ones
    PlotCheck plots{texts};
};

} // namespace Tools
