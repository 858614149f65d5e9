#pragma once

#include <chrono>
#include <future>
#include <map>
#include <mutex>
#include <string>
#include <vector>

/// Content stays in memory when its scene goes, because the next one may want it, too: a level that is played again
/// comes back at once.
class KeptContent {
public:
    static void BeginScene();   // before the first content of the next scene is read
    static void ForgetUnused(); // when the last scene has gone: all that this one doesn't want

protected:
    ~KeptContent() = default;
    void Register(); // as soon as it is complete: another thread may be forgetting
    void Unregister();
    virtual void Forget(int wantedBefore) = 0;

    static int Scene(); // how many there have been
};

/// Things that are found by name and read once. Any thread may ask. `Thing` is a shared pointer.
template <class Thing>
class Kept final : KeptContent {
public:
    Kept() { Register(); }
    ~Kept() { Unregister(); }

    /// `read` gives the thing when nobody has asked before, and must not throw. Who asks meanwhile waits for it.
    template <class Read>
    Thing Find(const std::string& name, const Read& read) {
        std::unique_lock hold(lock);
        const auto [known, isNew] = entries.try_emplace(name);
        known->second.wantedIn = Scene();
        if (!isNew) {
            const std::shared_future<Thing> thing = known->second.thing;
            hold.unlock();
            return thing.get();
        }
        std::promise<Thing> reading;
        known->second.thing = reading.get_future().share();
        hold.unlock();
        const Thing thing = read();
        reading.set_value(thing);
        return thing;
    }

    /// Calls it with each thing that has been read.
    template <class Call>
    void ForEach(const Call& call) {
        const std::lock_guard hold(lock);
        for (const auto& [name, entry] : entries)
            if (entry.IsRead() && entry.thing.get()) call(*entry.thing.get());
    }

private:
    struct Entry {
        std::shared_future<Thing> thing;
        int wantedIn = 0;

        bool IsRead() const { return thing.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    };

    void Forget(int wantedBefore) override {
        const std::lock_guard hold(lock);
        std::erase_if(entries, [&](const auto& known) {
            const Entry& entry = known.second;
            return entry.wantedIn < wantedBefore && entry.IsRead() && entry.thing.get().use_count() == 1;
        });
    }

    std::mutex lock;
    std::map<std::string, Entry> entries; // null for what can't be read, so that it is complained about once
};
