#pragma once

#include "engine/core/Json.h"
#include "engine/net/Url.h"
#include "tools/server/HttpServer.h"

namespace Tools
{

/// The publisher's servers, for development and tests: accounts on web pages, what the client asks for at its
/// start, and the records of what players do. Whatever isn't signed or enciphered as it should be is refused.
class Publisher
{
public:
    using Fields = Engine::Url::Fields;
    static constexpr size_t LongestName = 96; // bytes: the 24 letters of the log-in panel, whatever they are

    /// With the keys of its former settings for clients, or new ones.
    explicit Publisher(const Engine::Json& former = {});
    /// Scheme, host and port under which clients reach it.
    void SetOrigin(std::string url) { origin = std::move(url); }
    /// What players share with their friends, as PNG.
    void SetPicture(std::string png) { picture = std::move(png); }
    bool isRemembering = true; // for TakeHeard()
    Engine::Json GetClientSettings() const;

    /// Nothing for a path that isn't the publisher's. Any thread may ask.
    std::optional<HttpServer::Reply> Answer(const HttpServer::Request& request);

    /// The name that goes with a user's id and the token of his last log-in.
    std::optional<std::string> FindName(const std::string& userId, const std::string& token) const;

    struct Heard
    {
        std::string path;
        std::string text; // the query or the body, as it came
        Fields form;
        Engine::Json packet; // deciphered, where there was one
    };
    /// Since the last call.
    std::vector<Heard> TakeHeard();
    /// In place of the publisher's own answer to a path; empty gives that back.
    void SetReply(const std::string& path, const std::string& body);

private:
    /// `guest`: the number of the one who was offered a name last; the log-in page offers another.
    std::optional<std::string> AnswerPath(const std::string& path, const Fields& form, Engine::Json& packet,
                                          int& guest);
    std::string LogIn(const std::string& name);
    Engine::Json Decipher(const std::string& data) const;

    std::string aesKey, aesVector, md5Key;
    std::string origin;
    std::string picture;
    mutable std::mutex mutex; // over what follows
    struct Account
    {
        std::string name;
        std::string token;
    };
    std::map<std::string, Account> accounts; // by user id
    std::vector<Heard> heard;
    std::map<std::string, std::string> replies;
};

} // namespace Tools
