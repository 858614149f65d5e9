#pragma once

#include "platform/scene/InBackground.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// What came back. `error` is empty when the server answered and its status is below 400.
struct WebReply {
    std::string body; // byte for byte
    std::string error;
    int status = 0; // 0 when there was no answer at all
};

/// What is sent, in this order. With `file` the request becomes one of several parts, with the bytes as the last.
struct WebForm {
    std::vector<std::pair<std::string, std::string>> fields;
    std::string fileField, file;

    std::string json;   // sent in place of all these
    std::string bearer; // a key that proves who asks; other servers that this one points to don't get it

    WebForm() = default;
    WebForm(std::initializer_list<std::pair<std::string, std::string>> fields) : fields(fields) {}
};

/// Asks a server while the game goes on:
///
///     const WebForm form{{"userID", id}};
///     const WebReply reply = co_await WebRequest(address, form);
///
/// Only http and https are spoken, and certificates must be right. Stopping the routine ends the request.
class WebRequest : public WaitFor<WebReply> {
public:
    static constexpr float UsualTimeLimit = 30;            // seconds, for the whole request
    static constexpr std::size_t LongestAnswer = 16 << 20; // bytes; a longer one is an error

    explicit WebRequest(const std::string& address, float timeLimit = UsualTimeLimit); // just gets what is there
    WebRequest(const std::string& address, const WebForm& form, float timeLimit = UsualTimeLimit);
    ~WebRequest();

private:
    struct Job;
    std::shared_ptr<Job> job;
};

/// One of several requests that may hold something up for so many seconds together. Each second begun is taken off
/// `secondsLeft`. When none are left, whoever still asks has given up waiting and gets the usual time.
class WebRequestWithin : public WebRequest {
public:
    WebRequestWithin(const std::string& address, const WebForm& form, float& secondsLeft);

    WebReply await_resume() const; // its error is "time limit" when the seconds didn't suffice

private:
    float& secondsLeft;
    const double start;
};
