#pragma once

#include "platform/scene/Object.h"

/// Finds out once whether this network reaches only IPv6 addresses. ConfigFile then gives other ones.
class IPv6Checker final : public Component {
public:
    static inline bool IsIP6Only = false;

    void OnStart() override;

    static void Describe(Description<IPv6Checker>&) {}

private:
    Routine Check();
};

/// Asks a public page now and then: when it answers and our servers don't, they are at fault.
class InternetReachableChecker final : public Component {
public:
    static inline Ref<InternetReachableChecker> instance;
    static inline bool internetIsReachable = false;

    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnDestroy() override { internetIsReachable = false; }

    static void Describe(Description<InternetReachableChecker>&) {}

private:
    Routine Poll();
};

/// Shows one thing while the machine has a network and another while it has none.
class EnableWhenOnline final : public Component {
public:
    Ref<Object> enable, disable; // the second may be nobody
    float pingTime = 1;          // seconds between two looks

    void CheckForInternet();

    void OnStart() override;
    void OnEnable() override { CheckForInternet(); }
    void OnFrame() override;

    static void Describe(Description<EnableWhenOnline>& component);

private:
    float elapsed = 0;
};
