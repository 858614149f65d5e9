#pragma once

#include "platform/scene/Object.h"

/// How much this machine can show, as one number: up to 50 the plainest picture, above 150 everything. The information
/// server knows machines; what it said last time counts until it answers again.
class QualityManager : public Component {
public:
    static int DeviceQuality();
    static void CalculateQuality(); // without the server

    /// What a player of this machine sees until he has touched a switch himself.
    static void DefaultMobileSettings();

    /// Those effects of the whole picture that a PictureQuality stands for.
    static void DefaultEffects();

    /// After another PictureQuality, player or answer of the server has come: what suits the machine reaches the
    /// display, unless he has chosen.
    static void FollowMachine();

    static void Describe(Description<QualityManager>&) {}
    void OnCreate() override;
    void OnStart() override { StartRoutine(AskServer()); }

private:
    Routine AskServer();
    void OnSceneLoaded() { FollowMachine(); } // somebody else may play now

    static inline bool calculated = false;
    static inline int deviceQuality = 50;
};

/// The numbers of machines that are known without asking, from the table "deviceQuality".
struct QualityManagerDB {
    static int GetDeviceQuality(const std::string& model); // -1: it isn't
};

// ---- Things of a level that are there in two or more shapes ----

/// Shows one set of objects on good machines and a simpler one on others.
class SetQuality : public Component {
public:
    std::vector<Ref<Object>> hdObjects, sdObjects;
    int quality = 50; // above which a machine is a good one

    static void Describe(Description<SetQuality>& component);
    void OnStart() override;
};

/// The same with any number of sets, from the simplest to the best.
class SetQuality2 : public Component {
public:
    struct QualityRange {
        std::vector<Ref<Object>> Objects;
        int Quality = 0; // above which they are shown

        static void Describe(Description<QualityRange>& range);
    };
    std::vector<QualityRange> Ranges;

    static void Describe(Description<SetQuality2>& component);
    void OnStart() override;
};
