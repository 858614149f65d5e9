#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

/// What is left of runs that ended in a crash: when, by which signal, and where in the program; and of errors that they
/// have survived. A report names no files, texts or players.
class CrashReports {
public:
    struct Report {
        std::filesystem::path file;
        std::string time, text; // "2026-12-24 18:05:09", in UTC
    };

    static void Write(const std::filesystem::path& folder); // from now on, should this program crash
    static void Tell(std::string_view error);               // that it goes on after; once, however often it happens
    static std::vector<Report> FromEarlierRuns();           // the oldest first
    static void Remove(const Report& report);

private:
    static std::filesystem::path folder;
};
