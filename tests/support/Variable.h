#pragma once

#include <cstdlib>
#include <optional>
#include <string>

/// Sets an environment variable for a while.
struct Variable {
    Variable(std::string name, const std::string& value) : name(std::move(name)) {
        if (const char* old = std::getenv(this->name.c_str())) before = old;
        setenv(this->name.c_str(), value.c_str(), 1);
    }
    ~Variable() {
        if (before) setenv(name.c_str(), before->c_str(), 1);
        else unsetenv(name.c_str());
    }
    std::string name;
    std::optional<std::string> before;
};
