#pragma once

namespace Engine
{

/// What came back. A reply with an error status is a reply; only what never got one has an `error`.
struct HttpReply
{
    int status = 0;
    std::string error;
    bool isDistrusted = false; // the error: one side doesn't take the other's certificate
    std::vector<std::pair<std::string, std::string>> headers; // names in lower case
    std::optional<uint64_t> length;                           // of the body, where the server tells it
    std::string body;                                         // empty when it went elsewhere

    bool IsOk() const { return error.empty() && status >= 200 && status < 300; }
    /// What went wrong, for a log or a message.
    std::string Describe() const;
    /// By its name in lower case; empty when there is none.
    std::string_view GetHeader(std::string_view name) const;
};

struct HttpRequest
{
    static constexpr uint64_t MostInMemory = uint64_t(64) << 20;

    std::string url;
    std::string method = {}; // none: GET, or POST when there is a body
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::string body = {};
    uint64_t from = 0;               // the first byte wanted; status 206 tells that the server heeded it
    std::filesystem::path file = {}; // the body of a good reply replaces this file once it is complete
    uint64_t mostInFile =
        UINT64_MAX;           // a longer body ends the transfer, as one in memory does beyond its limit
    double patience = 30;     // whole seconds without a byte before it fails
    bool isRedirected = true; // else a redirection is the reply
    /// Takes the body piece by piece, off the main thread; false ends the transfer.
    std::function<bool(const HttpReply& head, std::string_view piece)> take = {};
};

} // namespace Engine
