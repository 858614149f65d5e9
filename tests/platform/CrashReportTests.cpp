#include "platform/device/CrashReports.h"
#include "tests/support/TemporaryFolder.h"

#include <csignal>
#include <dlfcn.h>
#include <doctest/doctest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

[[gnu::noinline]] static int Crash(int signal) { return raise(signal) + 1; }

/// Whether a report names a place in Crash() as addr2line wants it.
static bool NamesIt(const std::string& report) {
    const auto function = reinterpret_cast<std::uintptr_t>(&Crash);
    Dl_info program{};
    dladdr(reinterpret_cast<void*>(function), &program);
    const std::uintptr_t begin = function - reinterpret_cast<std::uintptr_t>(program.dli_fbase);
    constexpr std::string_view words = "tests+0x";
    for (std::size_t at = 0; (at = report.find(words, at)) != report.npos;) {
        const std::uintptr_t place = std::stoul(report.substr(at += words.size()), nullptr, 16);
        if (place > begin && place < begin + 200) return true;
    }
    return false;
}

TEST_CASE("a program that crashed tells the next one where") {
    const TemporaryFolder folder;
    for (const int signal : {SIGSEGV, SIGABRT}) {
        const pid_t child = fork();
        if (child == 0) {
            const rlimit noDump{0, 0};
            setrlimit(RLIMIT_CORE, &noDump);
            CrashReports::Write(folder.path / "crashes");
            _exit(Crash(signal));
        }
        int status = 0;
        waitpid(child, &status, 0);
        CHECK(WIFSIGNALED(status));
        CHECK(WTERMSIG(status) == signal);
    }
    const pid_t reader = fork(); // as the signals of the tests must stay as they are
    if (reader == 0) {
        CrashReports::Write(folder.path / "crashes");
        const auto reports = CrashReports::FromEarlierRuns();
        const auto isGood = [&](const CrashReports::Report& report) {
            return report.text.starts_with("signal ") && NamesIt(report.text) &&
                   report.text.find('/') == std::string::npos && report.time.size() == 19;
        };
        const bool isRight = reports.size() == 2 && std::ranges::all_of(reports, isGood);
        for (const CrashReports::Report& report : reports) CrashReports::Remove(report);
        if (!isRight || !CrashReports::FromEarlierRuns().empty()) _exit(1);

        for (int i = 0; i < 2; ++i) CrashReports::Tell("Cone::OnFrame: can't read \"/home/ann/cone\"");
        const auto errors = CrashReports::FromEarlierRuns();
        _exit(errors.size() == 1 && errors[0].text == "Cone::OnFrame: can't read " ? 0 : 2);
    }
    int status = 0;
    waitpid(reader, &status, 0);
    CHECK(WIFEXITED(status));
    CHECK(WEXITSTATUS(status) == 0);
}
