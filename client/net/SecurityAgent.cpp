/*
 * Keeps one shared cipher behind a mutex and passes texts through it. Initialize builds a cipher
 * and swaps it in; EncryptString and DecodeString fetch it through GetCipher, which holds the lock
 * just long enough to copy the pointer, so that the cipher's own work runs outside the lock.
 */
#include "client/net/SecurityAgent.h"
#include "client/net/BodyCipher.h"
#include "engine/core/Log.h"

namespace TavSecurity
{

namespace
{

std::mutex mutex;
std::shared_ptr<const BodyCipher> current; // replaced whole: other threads may be at work with the old one

std::shared_ptr<const BodyCipher> GetCipher(const char* missing)
{
    const std::lock_guard lock(mutex);
    if (!current)
    {
        throw std::invalid_argument(missing);
    }
    return current;
}

} // namespace

void SecurityAgent::Initialize(std::string_view key)
{
    // Built before the lock is taken: if the constructor throws for the key, the former cipher
    // stays in use.
    auto next = std::make_shared<const BodyCipher>(key);
    {
        const std::lock_guard lock(mutex);
        current = std::move(next);
    }
    Engine::Log::Info("TavSecurity.SecurityAgent.EncryptString initialize success");
}

std::string SecurityAgent::EncryptString(std::string_view plainText)
{
    return GetCipher("key")->Encrypt(plainText);
}

std::optional<std::string> SecurityAgent::DecodeString(std::string_view cipherText)
{
    auto plain = GetCipher("decrypt : key")->Decrypt(cipherText);
    if (!plain)
    {
        Engine::Log::Error(
            "TavSecurity.SecurityAgent.DecodeString a cryptographic error occurred: damaged text or "
            "another key");
    }
    return plain;
}

} // namespace TavSecurity
