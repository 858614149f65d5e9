#pragma once

#include <future>
#include <map>
#include <mutex>
#include <string>
#include <vector>

/// Content stays in memory when its scene goes, because the next ones may want it, too. What nobody has wanted for some
/// scenes is forgotten.
class KeptContent {
public:
    static void ForgetUnused(); // between two scenes, while nothing is being read

protected:
    KeptContent();
    virtual ~KeptContent();
    virtual void Forget(int wantedBefore) = 0;

    static int Scene(); // how many there have been
};

/// Things that are found by name and read once. Any thread may ask. `Thing` is a shared pointer.
template <class Thing>
class Kept final : KeptContent {
public:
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

private:
    struct Entry {
        std::shared_future<Thing> thing;
        int wantedIn = 0;
    };

    void Forget(int wantedBefore) override {
        const std::lock_guard hold(lock);
        std::erase_if(entries, [&](const auto& entry) {
            return entry.second.wantedIn < wantedBefore && entry.second.thing.get().use_count() == 1;
        });
    }

    std::mutex lock;
    std::map<std::string, Entry> entries; // null for what can't be read, so that it is complained about once
};
