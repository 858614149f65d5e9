#include "game/backend/gamedata/GameData.h"
#include "game/program/Options.h"
#include "game/program/Program.h"
#include "game/session/replay/GameSessionData.h"
#include "platform/base/Content.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/TemplateSource.h"

#include <cstdio>

/// Names everything in the content that doesn't resolve.
static int Check() {
    Content::Open(CONTENT);
    const GameLoop loop;
    const std::vector<std::string> problems = CheckContent();
    for (const std::string& problem : problems) std::printf("%s\n", problem.c_str());
    return problems.empty() ? 0 : 1;
}

int main(int count, char** words) {
    try {
        const Options options = Options::Read({words + 1, words + count});
        if (options.help) return std::fputs(Options::Help().c_str(), stdout), 0;
        if (options.check && !options.replay.empty())
            return std::fputs(Replays::Open(options.replay).WriteText().c_str(), stdout), 0;
        if (options.check) return Check();
        Program program(options);
        program.Run();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        GameData::DestroyAll(); // their threads would go on writing while the program falls apart
        return 1;
    }
}
