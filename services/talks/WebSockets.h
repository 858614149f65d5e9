#pragma once

#include "services/talks/Talks.h"

#include <boost/asio/awaitable.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/http/message.hpp>
#include <boost/beast/http/string_body.hpp>

/// Where somebody is. A proxy on the same machine says for whom it asks.
std::string AddressOf(const boost::asio::ip::tcp::socket& socket,
                      const boost::beast::http::request<boost::beast::http::string_body>& request);

/// Serves a game that asked for a WebSocket, until one of the two ends it. Whoever doesn't log in, falls silent, reads
/// too slowly or talks without end loses it or has to wait; nobody else notices.
boost::asio::awaitable<void> ServeWebSocket(boost::asio::ip::tcp::socket socket,
                                            boost::beast::http::request<boost::beast::http::string_body> request,
                                            const Talk& talk, Services& services);
