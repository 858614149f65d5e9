#pragma once

#include "platform/scene/Only.h"

#include <optional>
#include <string>

class CarInformations;

/// How far the player has come towards a locked car, which films win or new players who come by his invitation.
struct StepsToCar {
    bool byFriends = false;
    int done = 0, needed = 0;

    static std::optional<StepsToCar> To(const CarInformations& car); // none: neither wins it, or he has it

    std::string Count() const; // "3/20"
};

/// Shown beside a locked car: how far the player is, and a way to the next step.
class WinCarButton : public Component {
public:
    static inline Only<WinCarButton> Instance;

    Ref<Object> button;
    Ref<class UIPlate> plate;
    Ref<class UILabelDynamic> label;
    Ref<class UILabel> count;
    Ref<class UIBar> progress;

    void ShowStepsTo(const CarInformations& car);
    void TakeStep();

    static void Describe(Description<WinCarButton>& button);
    void OnCreate() override { Instance = this; }

private:
    Ref<CarInformations> shown;
};

/// Leads to the page of all cars that can be won so. Faint while there is none.
class VideoCarsButton : public Component {
public:
    void OnClick();

    static void Describe(Description<VideoCarsButton>& button);
    void OnEnable() override;

private:
    void Refresh();
};

/// That page. A click on a car leads to it.
class VideoCars : public Component {
public:
    Ref<class PrizeCards> cars;

    static void Describe(Description<VideoCars>& page);
    void OnStart() override;
};

struct Invitation {
    std::string services; // that it comes from: "http://192.168.1.5:12008"
    std::string data;     // by whom, and for which car
};

/// For a new player who has copied a friend's invitation: tells the services by whom he has come.
class AcceptInvitationButton : public Component {
public:
    void OnClick();

    /// Wherever the link is in the text; empty when there is none.
    static Invitation InvitationIn(std::string_view text);

    static void Describe(Description<AcceptInvitationButton>& button);
};
