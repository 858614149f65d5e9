#include "game/program/Options.h"
#include "game/program/Program.h"

#include <cstdio>

int main(int count, char** words) {
    try {
        const Options options = Options::Read({words + 1, words + count});
        if (options.help) return std::fputs(Options::Help().c_str(), stdout), 0;
        Program program(options);
        program.Run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
