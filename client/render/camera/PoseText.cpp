/*
 * Writes a vector as three lines, x to z, each led by the caller's letter; no newline follows the
 * last one.
 */
#include "client/render/camera/PoseText.h"
#include "client/base/Numbers.h"
#include "engine/core/Text.h"

std::string TavRender::PoseText(char letter, Engine::Vector3 vector)
{
    const auto part = [letter](const char* axis, float value) {
        return Engine::Concat(std::string(1, letter), axis,
                              Client::Numbers::FormatFloatByRoundMode(value, 2));
    };
    return Engine::Concat(part("x:", vector.x), "\n", part("y:", vector.y), "\n", part("z:", vector.z));
}
