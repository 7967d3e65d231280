// Requests to web services behind small numbers, for the game thread: it starts one, looks once a frame
// whether the answer has come, and releases the number. A thread behind them talks to the servers.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// One of 16 numbers, or -1 when all are taken or there is no URL. Without a method it is a GET; without a
// token nobody is signed in; a body is JSON. What carries a token or a body goes to that server alone,
// whatever redirect it answers with, and a token only where kx_http_private says so.
int kx_http_request(std::string_view method, std::string_view url, std::string_view token = {},
                    std::optional<std::string_view> body = {});
int kx_http_get(std::string_view url);
int kx_http_post_json(std::string_view url, std::string_view body);

// Whether nobody on the way can read along: HTTPS, or a server on this machine.
bool kx_http_private(std::string_view url);

// 0 while the request runs, then the status of the answer; -1 when none came within 12 seconds, or none of at
// most 4 MiB.
int kx_http_poll_status(int slot);
std::string kx_http_poll_body(int slot);  // what came with the status, as often as it is asked for
void kx_http_release(int slot);           // also while it runs: nobody hears of the answer then
