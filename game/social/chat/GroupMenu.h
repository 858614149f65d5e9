#pragma once

#include "game/ui/screens/InFront.h"

/// Lies over the chat: the player's groups, to talk in one of them or to ask somebody into it.
class SelectGroup final : public InFront {
public:
    Ref<Object> create, leave;
    Ref<Object> nothing; // says that there is none to ask him into

    void Setup(const std::string& userid = ""); // whom to ask; empty: nobody

    // ---- Messages of its buttons, and of the question for a name ----
    void DoSelect();
    void DoCreate();
    void DoLeave();
    void DoCancel() { object.SetActive(false); }
    void OnOK(std::string name);

    static void Describe(Description<SelectGroup>& menu);

private:
    std::string asked;
    std::vector<Ref<Object>> rows; // a button for each group
};
