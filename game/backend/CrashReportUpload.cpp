#include "game/backend/CrashReportUpload.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/StartUp.h"
#include "game/core/ConfigFile.h"
#include "game/startup/RemoteVariables.h"
#include "platform/base/Debug.h"
#include "platform/device/CrashReports.h"
#include "platform/device/Device.h"

static const Register<CrashReportUpload> registerCrashReportUpload;

Routine CrashReportUpload::WaitForServers() {
    co_await Until([] { return GVariable::reply.Variables.has_value(); });
    if (GVariable::Get("CrashUpload") == "true") UploadToServers();
}

void CrashReportUpload::UploadToServers() { RestartRoutine(Upload()); }

Routine CrashReportUpload::Upload() {
    for (const CrashReports::Report& report : CrashReports::FromEarlierRuns()) {
        if (!std::filesystem::exists(report.file)) continue; // another game has just told of it
        if (!report.text.empty()) {
            const Questions::PostCrash crash{.userID = ConfigFile::UserId(),
                                             .device_type = Device::Model(),
                                             .text = report.text,
                                             .time = report.time,
                                             .platform = Device::System(),
                                             .buildVersion = GameConfig::bundleVersion(),
                                             .engineVersion = GameConfig::bundleVersion()};
            const auto reply = co_await Ask(crash);
            if (!reply) {
                Debug::LogWarning("CrashReportUpload : ", reply.failure); // the next run tries again
                continue;
            }
        }
        CrashReports::Remove(report);
    }
}
