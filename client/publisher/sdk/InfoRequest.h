#pragma once

#include "engine/core/Json.h"

namespace Engine
{
class HttpOperation;
}

namespace GameOrvani
{

enum class MRP;

/// One question to the publisher's servers about the game itself. The player is told when it fails.
class InfoRequest
{
public:
    /// The name is for the log, the fields are those beside the ones that each request has.
    InfoRequest(const char* name, MRP endpoint, const std::vector<std::pair<std::string, std::string>>& own);

    const std::shared_ptr<Engine::HttpOperation>& GetOperation() const { return operation; }
    /// Nothing when there was no answer.
    std::optional<std::string> Take() const;
    /// Null for an answer that isn't what was asked for.
    Engine::Json Decode(const std::string& text, bool hasObject) const;
    void NoteSuccess() const;

    static void TellFailure();

private:
    const char* name;
    std::shared_ptr<Engine::HttpOperation> operation;
};

} // namespace GameOrvani
