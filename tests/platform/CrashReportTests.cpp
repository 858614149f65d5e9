#include "platform/device/CrashReports.h"
#include "tests/support/TemporaryFolder.h"

#include <csignal>
#include <doctest/doctest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

TEST_CASE("a program that crashed tells the next one where") {
    const TemporaryFolder folder;
    for (const int signal : {SIGSEGV, SIGABRT}) {
        const pid_t child = fork();
        if (child == 0) {
            const rlimit noDump{0, 0};
            setrlimit(RLIMIT_CORE, &noDump);
            CrashReports::Write(folder.path / "crashes");
            raise(signal);
            _exit(0);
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
            return report.text.starts_with("signal ") && report.text.find("tests+0x") != std::string::npos &&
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
