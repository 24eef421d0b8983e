/*
 * Serves HTTP/1.1 on the loopback address with one coroutine per connection, all on the thread
 * that calls Run. Accept starts Serve for each new socket; Serve reads a request, calls the answer
 * function and sends the response, with whatever delays, cuts or silence it asks for. The answer
 * function runs without suspending, so meanwhile no other connection moves on; waits do suspend
 * and hold up only their own connection. The helpers for percent-encoding and forms stand on their
 * own.
 */
#include "Http.h"

#include <strings.h>

#include <algorithm>
#include <array>
#include <boost/asio.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <charconv>
#include <csignal>
#include <ctime>
#include <iostream>
#include <string_view>

// GCC 12 takes the frames of asio's coroutines for badly allocated memory.
#pragma GCC diagnostic ignored "-Wmismatched-new-delete"

namespace demo {

namespace asio = boost::asio;
namespace http = boost::beast::http;
using asio::use_awaitable;
using asio::ip::tcp;

// In bytes: 65,536 for the head and 67,108,864 for the body. Reading a larger request fails and
// ends its connection.
static constexpr size_t largestHead = 64 << 10;
static constexpr size_t largestBody = 64 << 20;

bool IgnoringCase::operator()(const std::string& left, const std::string& right) const {
    return strcasecmp(left.c_str(), right.c_str()) < 0;
}

std::string Request::Header(const std::string& name) const {
    auto header = headers.find(name);
    return header == headers.end() ? "" : header->second;
}

std::string FormValue(const std::string& pairs, const std::string& name) {
    for (size_t start = 0; start < pairs.size();) {
        // In "a=1&b=2" the first pair ends at 3 and the next starts at 4. There no "&" is found,
        // and the length 7 takes the place of npos.
        size_t end = std::min(pairs.find('&', start), pairs.size());
        std::string pair = pairs.substr(start, end - start);
        // Plus signs are replaced before decoding, so that an encoded "%2B" still becomes a plus.
        std::replace(pair.begin(), pair.end(), '+', ' ');
        // A name without "=" has an empty value.
        size_t equals = std::min(pair.find('='), pair.size());
        if (Decode(pair.substr(0, equals)) == name) return Decode(pair.substr(std::min(equals + 1, pair.size())));
        start = end + 1;
    }
    return "";
}

std::string Decode(const std::string& text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned code = 0;
        // Both characters must be hexadecimal: "%2F" becomes "/", while in "%4G" the number ends
        // too early and the "%" is kept.
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(&text[i + 1], &text[i + 3], code, 16).ptr == &text[i + 3]) {
            decoded += static_cast<char>(code);
            i += 2;
        } else {
            decoded += text[i];
        }
    }
    return decoded;
}

std::string Encode(const std::string& text) {
    static const char digits[] = "0123456789ABCDEF";
    std::string encoded;
    // Unsigned, since isalnum must not get a negative value and the shift needs 0 to 255. The byte
    // 0xC3 becomes "%C3".
    for (unsigned char byte : text) {
        if (std::isalnum(byte) || std::string_view("-._~").find(static_cast<char>(byte)) != std::string_view::npos)
            encoded += static_cast<char>(byte);
        else encoded += {'%', digits[byte >> 4], digits[byte & 15]};
    }
    return encoded;
}

static Request Read(const http::request<http::string_body>& message) {
    Request request;
    request.method = std::string(message.method_string());
    std::string target(message.target());
    size_t question = std::min(target.find('?'), target.size());
    request.path = target.substr(0, question);
    request.query = target.substr(std::min(question + 1, target.size()));
    // emplace keeps the first of several headers with the same name.
    for (const auto& header : message) {
        request.headers.emplace(std::string(header.name_string()), std::string(header.value()));
    }
    request.body = message.body();
    return request;
}

static std::string Head(const Response& response, bool keepsOpen) {
    std::string head = "HTTP/1.1 " + std::to_string(response.status) + " " +
                       std::string(http::obsolete_reason(static_cast<http::status>(response.status))) + "\r\n";
    char date[40];
    const std::time_t now = std::time(nullptr);
    std::strftime(date, sizeof(date), "%a, %d %b %Y %H:%M:%S GMT", std::gmtime(&now));
    head += std::string("Date: ") + date + "\r\n";
    // The length is that of the whole body, even if less is sent later. That is how a client can
    // tell that an answer was cut.
    head += "Content-Length: " + std::to_string(response.body.size()) + "\r\n";
    if (!response.body.empty()) head += "Content-Type: " + response.type + "\r\n";
    for (const auto& [name, value] : response.headers) head += name + ": " + value + "\r\n";
    if (!keepsOpen) head += "Connection: close\r\n";
    return head + "\r\n";
}

static asio::awaitable<void> Wait(std::chrono::milliseconds time) {
    asio::steady_timer timer(co_await asio::this_coro::executor, time);
    co_await timer.async_wait(use_awaitable);
}

// Never returns: what arrives is dropped until the read throws because the connection ended, and
// that ends Serve as well.
static asio::awaitable<void> WaitUntilThePeerGivesUp(tcp::socket& socket) {
    std::array<char, 1024> ignored;
    for (;;) co_await socket.async_read_some(asio::buffer(ignored), use_awaitable);
}

static asio::awaitable<void> Send(tcp::socket& socket, std::string_view text) {
    co_await asio::async_write(socket, asio::buffer(text), use_awaitable);
}

/// Ends with the exception that the closed connection raises.
static asio::awaitable<void> Serve(tcp::socket socket, std::function<Response(const Request&)>& answer) {
    // Small pieces leave at once; otherwise the system might gather the bytes that are meant to
    // come one by one.
    socket.set_option(tcp::no_delay(true));
    // Outlives the single request, because a read may already have fetched the beginning of the
    // next one.
    boost::beast::flat_buffer buffer;
    for (bool keepsOpen = true; keepsOpen;) {
        http::request_parser<http::string_body> parser;
        parser.header_limit(largestHead);
        parser.body_limit(largestBody);
        // The head is read alone, since a client that expects "100-continue" may hold back the
        // body until it gets that line.
        co_await http::async_read_header(socket, buffer, parser, use_awaitable);
        if (parser.get()[http::field::expect] == "100-continue") co_await Send(socket, "HTTP/1.1 100 Continue\r\n\r\n");
        co_await http::async_read(socket, buffer, parser, use_awaitable);
        keepsOpen = parser.get().keep_alive();

        Request request = Read(parser.get());
        Response response = answer(request);
        if (response.silent) co_await WaitUntilThePeerGivesUp(socket);
        if (response.delay.count() > 0) co_await Wait(response.delay);
        while (response.isHeld && *response.isHeld) co_await Wait(std::chrono::milliseconds(5));
        // Leaving the coroutine destroys the socket, which closes the connection before a single
        // byte was sent.
        if (response.cutAfter == size_t{0}) co_return;
        if (response.cutsHead) {
            std::string head = Head(response, keepsOpen);
            // Only the status line with its line end goes out.
            co_await Send(socket, head.substr(0, head.find("\r\n") + 2));
            co_return;
        }
        co_await Send(socket, Head(response, keepsOpen));
        // The head announces the length of the body, but a HEAD request must not get the body
        // itself.
        if (request.method == "HEAD") continue;

        std::string_view body = response.body;
        // With 10 of 100 bytes, the client gets 10 and then the end of the connection.
        if (response.cutAfter) body = body.substr(0, *response.cutAfter);
        if (response.stallAfter) {
            co_await Send(socket, body.substr(0, *response.stallAfter));
            co_await WaitUntilThePeerGivesUp(socket);
        }
        if (response.pauseInTheMiddle.count() > 0) {
            co_await Send(socket, body.substr(0, body.size() / 2));
            co_await Wait(response.pauseInTheMiddle);
            // The first half is gone, so the view shrinks to what is still to be sent.
            body.remove_prefix(body.size() / 2);
        }
        for (; response.pauseBetweenBytes.count() > 0 && !body.empty(); body.remove_prefix(1)) {
            co_await Send(socket, body.substr(0, 1));
            co_await Wait(response.pauseBetweenBytes);
        }
        co_await Send(socket, body);
        // The connection can't be used again: the client would take the next head for the rest of
        // this body.
        if (response.cutAfter) co_return;
    }
}

struct Listener::Sockets {
    // Must stay the first member, as the others are built on it and have to be destroyed before
    // it.
    asio::io_context context{1};
    tcp::acceptor acceptor;
    asio::signal_set endings{context, SIGTERM, SIGINT};

    explicit Sockets(uint16_t port) : acceptor(context, {asio::ip::address_v4::loopback(), port}) {}
};

// The try around the initializers catches a failure to bind and adds the port to the message.
Listener::Listener(uint16_t port) try : sockets(std::make_unique<Sockets>(port)) {
} catch (const boost::system::system_error& problem) {
    throw std::runtime_error("Port " + std::to_string(port) + " can't be used: " + problem.code().message());
}

// Defined here because the header doesn't know the full type of Sockets.
Listener::~Listener() = default;

uint16_t Listener::Port() const { return sockets->acceptor.local_endpoint().port(); }

static asio::awaitable<void> Accept(tcp::acceptor& acceptor, std::function<Response(const Request&)>& answer) {
    for (bool isCrowded = false;;) {
        boost::system::error_code failure;
        // A failed accept, for instance for want of file handles, is stored instead of thrown, so
        // the loop survives it and tries again after 100 milliseconds.
        tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, failure));
        // Detached drops the exception that ends Serve, so one lost connection doesn't touch the
        // others.
        if (!failure) asio::co_spawn(acceptor.get_executor(), Serve(std::move(socket), answer), asio::detached);
        else co_await Wait(std::chrono::milliseconds(100));
        // Reported once per series of failures, not at every attempt.
        if (failure && !isCrowded)
            std::cerr << "Others have to wait until somebody leaves: " << failure.message()
                      << ". `ulimit -n` says how many there can be." << std::endl;
        isCrowded = bool(failure);
    }
}

// The coroutines hold references to this copy of the function, which lives until the context has
// stopped running.
void Listener::Run(std::function<Response(const Request&)> answer) {
    sockets->endings.async_wait([this](auto, int) { sockets->context.stop(); });
    // Rethrowing here lets a failure of Accept leave through run and so reach the caller.
    asio::co_spawn(sockets->context, Accept(sockets->acceptor, answer), [](std::exception_ptr failure) {
        if (failure) std::rethrow_exception(failure);
    });
    sockets->context.run();
}

}
