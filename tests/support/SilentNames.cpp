#include "tests/support/SilentNames.h"

#include <condition_variable>
#include <dlfcn.h>
#include <mutex>
#include <netdb.h>
#include <string_view>

static std::mutex lock;
static std::condition_variable ended;
static bool areSilent = false;

SilentNames::SilentNames() {
    const std::lock_guard hold(lock);
    areSilent = true;
}

SilentNames::~SilentNames() {
    const std::lock_guard hold(lock);
    areSilent = false;
    ended.notify_all();
}

/// Takes the place of the system's own for all libraries of this program.
int getaddrinfo(const char* host, const char* service, const addrinfo* wanted, addrinfo** addresses) {
    if (host && std::string_view(host).ends_with(".silent")) {
        std::unique_lock hold(lock);
        ended.wait(hold, [] { return !areSilent; });
        return EAI_AGAIN;
    }
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return real(host, service, wanted, addresses);
}
