#pragma once

#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/scene/Only.h"

#include <deque>
#include <functional>
#include <map>

/// Fetches pictures from servers. Each address is asked once in a run, five at a time; who asks for it again gets the
/// same picture. One that fails is tried twice more, after those that wait meanwhile, and then again a minute later at
/// the earliest; without a network all wait for it.
class DownloadManager final : public Component {
public:
    static inline Only<DownloadManager> instance;

    /// Called at once for what is there already. Null: it can't be had. A listener that was destroyed isn't called.
    using Done = std::function<void(const TexturePtr& picture)>;
    void Download(const std::string& address, const Component& listener, Done onDone);

    /// Shows a picture of any server in a widget as soon as it is there, unless `wanted` is another address by then: a
    /// member of the owner, who has put it there.
    static void Show(const std::string& wanted, Component& owner, const Ref<UITextureDynamic>& widget);

    static void Describe(Description<DownloadManager>&) {}
    void OnCreate() override { instance = this; }

private:
    struct Listener {
        Ref<const Component> who;
        Done onDone;
    };
    struct Task {
        int tries = 0;
        double done = 0; // when, in real time; 0: not yet
        TexturePtr picture;
        std::vector<Listener> listeners;
    };

    void StartNext();
    Routine Fetch(std::string address);

    std::map<std::string, Task> tasks; // by address
    std::deque<std::string> waiting;
    int running = 0;
};
