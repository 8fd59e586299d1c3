#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

/// A file of content that is read as it stands.
class TextAsset : public Asset
{
public:
    TextAsset() = default;
    explicit TextAsset(std::string text) : text(std::move(text)) {}
    const std::string& GetText() const { return text; }

private:
    std::string text;
};

} // namespace Engine
