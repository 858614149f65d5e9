#pragma once

/// While it lives, whoever looks for the address of a host whose name ends with ".silent" waits, as for a name server that
/// doesn't answer.
class SilentNames {
public:
    SilentNames();
    ~SilentNames();
};
