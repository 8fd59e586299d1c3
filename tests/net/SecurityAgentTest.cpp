/*
 * Pins the output of SecurityAgent to known values, checks which bad input gives no text and which
 * throws, and shows that MaskedText hides secrets at any depth. The phrase given to Initialize
 * stays in use for later calls, so each cipher test sets it before it encrypts or decodes.
 */
#include "client/net/SecurityAgent.h"
#include "client/net/BodyCipher.h"
#include "client/net/MaskedText.h"
#include "engine/core/Json.h"
#include "engine/io/Base64.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using TavSecurity::BodyCipher;
using TavSecurity::SecurityAgent;

TEST(SecurityAgent, SpeaksAsTheServerDoes)
{
    SecurityAgent::Initialize("Sample_phrase_16");
    // From another implementation of the same ciphers.
    EXPECT_EQ(SecurityAgent::EncryptString("{\"code\":200}"), "T7UfOJA/sqDFpu2vHvm0Zw==");
    EXPECT_EQ(SecurityAgent::EncryptString(""), "DY9ue4ouhKYDJxE8O0p84Q==");
    // Sixteen bytes gain sixteen more, and 32 bytes make 44 characters of Base64.
    EXPECT_EQ(SecurityAgent::EncryptString("0123456789abcdef").size(), 44u); // a whole block of padding
    for (const std::string text : {"", "a", "0123456789abcde", "0123456789abcdef", "ü\n\xE4\xB8\xAD"})
    {
        EXPECT_EQ(SecurityAgent::DecodeString(SecurityAgent::EncryptString(text)), text);
    }
    // A leading byte order mark does not come back.
    EXPECT_EQ(SecurityAgent::DecodeString(SecurityAgent::EncryptString("\xEF\xBB\xBF{}")), "{}");
}

TEST(SecurityAgent, RefusesWhatItCannotTrust)
{
    EXPECT_THROW(SecurityAgent::Initialize(""), std::invalid_argument);
    EXPECT_THROW(SecurityAgent::Initialize("fifteen letters"), std::invalid_argument);
    SecurityAgent::Initialize("Sample_phrase_16");
    // Sound Base64 under another phrase gives nothing; only text that is not Base64 throws.
    EXPECT_EQ(SecurityAgent::DecodeString(BodyCipher("Another_phrase_1").Encrypt("{\"code\":200}")),
              std::nullopt);
    EXPECT_EQ(SecurityAgent::DecodeString("AAAA"), std::nullopt); // no whole block
    for (const char* text : {"no Base64!", "AAA", "A===", "AA=A"})
    {
        EXPECT_THROW(SecurityAgent::DecodeString(text), std::invalid_argument) << text;
    }
}

/// However deep they stand.
TEST(MaskedText, ShowsNoSecrets)
{
    // The value of a masked key is replaced whole, so the object under "sig" becomes three
    // asterisks too.
    const auto message = Engine::Json::Parse(
        R"({"token": "t", "hp": 5, "players": [{"secretCode": "s", "name": "Ann"}, 7], "at": {"sig": {"x": 1}, "to": [2]}})");
    EXPECT_EQ(
        Client::MaskedText(*message),
        R"({"token":"***","hp":5,"players":[{"secretCode":"***","name":"Ann"},7],"at":{"sig":"***","to":[2]}})");
}

} // namespace
