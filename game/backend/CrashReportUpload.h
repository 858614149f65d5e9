#pragma once

#include "platform/scene/Component.h"

/// Tells the makers of the game where earlier runs crashed, if the servers ask for it.
class CrashReportUpload final : public Component {
public:
    void UploadToServers();

    static void Describe(Description<CrashReportUpload>&) {}
    void OnStart() override { StartRoutine(WaitForServers()); }

private:
    Routine WaitForServers();
    Routine Upload();
};
