#include "services/Bus.h"

#include "platform/base/Debug.h"

#include <atomic>
#include <deque>
#include <list>
#include <mutex>
#include <nats/nats.h>

namespace {

class LocalBus : public Bus {
public:
    explicit LocalBus(Loop& loop) : loop(loop) {}

    void Tell(const std::string& subject, std::string_view bytes) override {
        loop.Post([this, subject, bytes = std::string(bytes)] {
            for (const auto& [heardSubject, heard] : listeners)
                if (Matches(subject, heardSubject)) heard(bytes);
        });
    }

    void Listen(const std::string& subject, std::function<void(std::string_view bytes)> heard) override {
        loop.Post([this, subject, heard = std::move(heard)] { listeners.emplace_back(subject, heard); });
    }

protected:
    Loop& loop;

private:
    static bool Matches(std::string_view subject, std::string_view wanted) {
        return wanted.ends_with(".>") ? subject.starts_with(wanted.substr(0, wanted.size() - 1)) : subject == wanted;
    }

    std::vector<std::pair<std::string, std::function<void(std::string_view)>>> listeners;
};

/// The server carries to the other processes what is heard in this one anyway.
class NatsBus : public LocalBus {
public:
    NatsBus(const std::string& address, Loop& loop) : LocalBus(loop) {
        nats_Open(-1);
        nats_SetMessageDeliveryPoolSize(1); // one thread for all subjects keeps their order
        natsOptions* options = nullptr;
        Check(natsOptions_Create(&options));
        const std::unique_ptr<natsOptions, void (*)(natsOptions*)> owner(options, natsOptions_Destroy);
        Check(natsOptions_SetURL(options, address.c_str()));
        Check(natsOptions_UseGlobalMessageDelivery(options, true));
        Check(natsOptions_SetNoEcho(options, true));
        Check(natsOptions_SetSendAsap(options, true));
        Check(natsOptions_SetMaxReconnect(options, -1)); // it never gives up
        Check(natsOptions_SetReconnectWait(options, 250));
        Check(natsOptions_SetReconnectJitter(options, 100, 100));
        Check(natsOptions_SetPingInterval(options, 5000));
        const auto say = [](natsConnection* bus, void*) {
            const natsConnStatus status = natsConnection_Status(bus);
            if (status == NATS_CONN_STATUS_CONNECTED) Debug::LogError("the bus is there again");
            if (status == NATS_CONN_STATUS_RECONNECTING)
                Debug::LogError("the bus is gone, and with it the other processes");
        };
        Check(natsOptions_SetDisconnectedCB(options, say, nullptr));
        Check(natsOptions_SetReconnectedCB(options, say, nullptr));
        Check(natsOptions_SetRetryOnFailedConnect(options, true, say, nullptr));
        const natsStatus status = natsConnection_Connect(&connection, options);
        if (status == NATS_NOT_YET_CONNECTED) Debug::LogError("there is no bus yet");
        else Check(status);
        Check(natsStatistics_Create(&statistics));
        loop.Every(0.1f, [this] {
            const std::lock_guard hold(lock);
            SendWaiting();
        });
    }
    ~NatsBus() override {
        for (Ear& ear : ears) {
            natsSubscription_Destroy(ear.subscription);
            ear.hasEnded.wait(false); // the library's thread may be in Hear()
        }
        natsConnection_Destroy(connection);
        natsStatistics_Destroy(statistics);
    }

    void Tell(const std::string& subject, std::string_view bytes) override {
        LocalBus::Tell(subject, bytes);
        constexpr std::size_t most = 10'000;
        const std::lock_guard hold(lock);
        waiting.emplace_back(subject, bytes);
        SendWaiting();
        if (waiting.size() <= most) return;
        waiting.pop_front();
        Debug::LogError("the bus lost a message: it was away for too long");
    }

    void Listen(const std::string& subject, std::function<void(std::string_view bytes)> heard) override {
        LocalBus::Listen(subject, heard);
        const std::lock_guard hold(lock);
        Ear& ear = ears.emplace_back(loop, std::move(heard));
        Check(natsConnection_Subscribe(&ear.subscription, connection, subject.c_str(), Hear, &ear));
        Check(natsSubscription_SetPendingLimits(ear.subscription, -1, 256 << 20));
        Check(natsSubscription_SetOnCompleteCB(ear.subscription, End, &ear));
    }

private:
    struct Ear {
        Ear(Loop& loop, std::function<void(std::string_view)> heard) : loop(loop), heard(std::move(heard)) {}

        Loop& loop;
        std::function<void(std::string_view)> heard;
        natsSubscription* subscription = nullptr;
        std::atomic<bool> hasEnded = false;
    };

    /// When the server comes back, so do the others, each at a moment of its own, and hear only what is said after that.
    void SendWaiting() {
        using Clock = std::chrono::steady_clock;
        std::uint64_t unused, count = 0;
        natsConnection_GetStats(connection, statistics);
        natsStatistics_GetCounts(statistics, &unused, &unused, &unused, &unused, &count);
        const bool isBack = std::exchange(reconnects, count) != count;
        if (isBack || natsConnection_Status(connection) != NATS_CONN_STATUS_CONNECTED)
            othersAreBack = Clock::now() + std::chrono::seconds(1);
        if (Clock::now() < othersAreBack) return;
        for (; !waiting.empty(); waiting.pop_front()) {
            const auto& [subject, bytes] = waiting.front();
            const natsStatus status =
                natsConnection_Publish(connection, subject.c_str(), bytes.data(), int(bytes.size()));
            if (status != NATS_OK) Debug::LogError("the bus lost a message: ", natsStatus_GetText(status));
        }
    }

    // On the library's thread.
    static void Hear(natsConnection*, natsSubscription*, natsMsg* message, void* context) {
        const Ear& ear = *static_cast<const Ear*>(context);
        std::string bytes(natsMsg_GetData(message), std::size_t(natsMsg_GetDataLength(message)));
        natsMsg_Destroy(message);
        ear.loop.Post([&ear, bytes = std::move(bytes)] { ear.heard(bytes); });
    }
    static void End(void* context) {
        Ear& ear = *static_cast<Ear*>(context);
        ear.hasEnded = true;
        ear.hasEnded.notify_one();
    }

    static void Check(natsStatus status) {
        if (status != NATS_OK) throw std::runtime_error(std::string("the bus: ") + natsStatus_GetText(status));
    }

    natsConnection* connection = nullptr;
    natsStatistics* statistics = nullptr;
    std::uint64_t reconnects = 0;
    std::chrono::steady_clock::time_point othersAreBack;
    std::deque<std::pair<std::string, std::string>> waiting; // subjects and what to say there

    std::mutex lock;
    std::list<Ear> ears; // they stay where they are
};

} // namespace

std::unique_ptr<Bus> OpenBus(const std::string& address, Loop& loop) {
    if (address.empty()) return std::make_unique<LocalBus>(loop);
    if (!address.starts_with("nats://")) throw std::runtime_error("the bus: its address isn't as in nats://host:4222");
    return std::make_unique<NatsBus>(address, loop);
}
