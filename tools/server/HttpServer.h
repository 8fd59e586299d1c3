#pragma once

#include "tools/server/Listeners.h"

#include <atomic>
#include <condition_variable>
#include <thread>

namespace Tools
{

class Door;

/// A web server. Each connection has a thread and carries one request.
class HttpServer
{
public:
    struct Request
    {
        std::string method = {};
        std::string path = {};
        std::map<std::string, std::string> headers = {}; // names in lower case
        std::string body = {};
        bool isFromHere = false; // this machine
    };
    struct Reply
    {
        int status = 200;
        std::string body = {};
        std::string headers = {};        // whole lines
        std::string reason = "answer";   // beside the status; many servers send none
        std::filesystem::path file = {}; // is sent in place of the body, piece by piece
        bool isCut = false;              // ends in the middle of the body
        double cutAt = 0.5;              // after this share of it
        bool isDamaged = false;          // one of its bytes is another
        double damagedAt = 0.5;
        double speed = 0;        // bytes of the body a second; 0: as fast as can be
        bool isSilent = false;   // never comes; one that is cut stays away from there on
        bool knowsRanges = true; // else all of it comes, whatever was asked for
        bool hasLength = true;   // else the end of the connection ends it
    };
    /// Runs on the connection's thread.
    using Handler = std::function<Reply(const Request&)>;

    /// The address is the one by which clients come. With a door it speaks HTTPS. Without a port it takes a
    /// free one; std::system_error when it cannot have the one that it is given.
    explicit HttpServer(Handler handler, Door* door = nullptr, std::string address = "127.0.0.1",
                        std::vector<int> ports = {0});
    ~HttpServer();
    HttpServer(const HttpServer&) = delete;

    /// "http://ADDRESS:PORT" + path, with the first port
    std::string GetUrl(std::string_view path = "/") const;
    int CountRequests() const { return requests; }

private:
    class Connection;
    class Body;
    void Serve();
    void Answer(int socket);
    void Send(Connection& connection, const Reply& reply, Body& body, uint64_t from) const;

    Handler handler;
    const std::string address;
    Door* const door;
    Listeners listeners;
    const int ending; // can be read at the end
    std::atomic<int> requests = 0;
    std::atomic<bool> isEnding = false;
    std::mutex mutex;
    std::condition_variable changed;
    std::set<int> connections; // sockets that a thread is at work with
    std::thread accepting;
};

} // namespace Tools
