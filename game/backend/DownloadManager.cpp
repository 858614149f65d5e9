#include "game/backend/DownloadManager.h"

#include "game/core/ConfigFile.h"
#include "game/core/PictureIn.h"
#include "game/startup/NetworkChecker.h"

static const Register<DownloadManager> registerDownloadManager;

static constexpr int MostAtOnce = 5, MostTries = 3;
static constexpr double TimeToForgive = 60; // seconds
static constexpr float TimeForOne = 10;

void DownloadManager::Download(const std::string& address, const Component& listener, Done onDone) {
    Task& task = tasks[address];
    const bool isBadForNow = task.done > 0 && Time::RealNow() < task.done + TimeToForgive;
    if (task.picture || isBadForNow) return onDone(task.picture);
    task.listeners.push_back({listener, std::move(onDone)});
    if (task.listeners.size() > 1) return; // it's on its way
    task.tries = 0;
    waiting.push_back(address);
    StartNext();
}

void DownloadManager::Show(const std::string& wanted, Component& owner, const Ref<UITextureDynamic>& widget) {
    if (wanted.empty() || !instance) return;
    instance->Download(ConfigFile::AddressOf(wanted), owner,
                       [widget, &wanted, address = wanted](const TexturePtr& picture) {
                           if (!picture || wanted != address) return;
                           widget->SetTexture(picture);
                           widget->object.SetActive(true);
                       });
}

void DownloadManager::StartNext() {
    if (waiting.empty() || running == MostAtOnce) return;
    ++running;
    StartRoutine(Fetch(std::move(waiting.front())));
    waiting.pop_front();
}

Routine DownloadManager::Fetch(std::string address) {
    co_await Until(NetworkChecker::CheckInternetConnection);
    const WebReply reply = co_await WebRequest(address, TimeForOne);
    TexturePtr picture;
    if (reply.error.empty()) picture = co_await PictureIn(reply);
    else Debug::LogWarning("picture ", address, ": ", reply.error);
    --running;
    StartNext();
    Task& task = tasks[address];
    const bool isGone = reply.status >= 400 && reply.status < 500; // it won't be there the next time either
    if (!picture && !isGone && ++task.tries < MostTries) {
        co_await RealSeconds(2);
        waiting.push_back(address);
        co_return StartNext();
    }
    task.picture = picture;
    task.done = Time::RealNow();
    for (const Listener& listener : std::exchange(task.listeners, {}))
        if (listener.who) listener.onDone(picture);
}
