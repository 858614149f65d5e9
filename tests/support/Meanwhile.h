#pragma once

#include <type_traits>
#include <utility>

/// Gives something that all share another value for a while, however the test ends:
///
///     const Meanwhile version(NetworkLobby::version, 2);
template <class T>
class Meanwhile {
public:
    Meanwhile(T& shared, std::type_identity_t<T> other) : shared(shared), before(std::exchange(shared, other)) {}
    Meanwhile(const Meanwhile&) = delete;
    ~Meanwhile() { shared = before; }

private:
    T& shared;
    const T before;
};
