#pragma once

#include "services/Form.h"
#include "services/Store.h"

#include <stdexcept>

/// A request that can't be served, with the status that says so.
struct Refusal : std::runtime_error {
    Refusal(int status, const std::string& why) : std::runtime_error(why), status(status) {}

    int status;
};

/// The answer to a request; throws Refusal. Answers.cpp lists all paths.
std::string AnswerTo(std::string_view path, const Form& form, Store& store);

// ---- By topic ----

// StartUp.cpp: what the game asks before it shows its garage
std::string GetConfig(const Form& form, Store& store);
std::string GetTime(const Form& form, Store& store);
std::string GetCountry(const Form& form, Store& store);
std::string GetDeviceInfo(const Form& form, Store& store);

// Players.cpp: who somebody is and what he has reached
std::string VerifyId(const Form& form, Store& store);
std::string UpdateName(const Form& form, Store& store);
std::string PostGameData(const Form& form, Store& store);
