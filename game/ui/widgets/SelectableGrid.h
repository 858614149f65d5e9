#pragma once

#include "platform/scene/Object.h"

/// A row of things of which exactly one is chosen: cars, tracks, levels of difficulty. What is chosen moves to the
/// middle, and when the player has dragged the row, whatever came nearest to the middle is chosen.
///
/// It sits on the UIGrid that holds the items, which it then moves; or on the camera that looks at them, which follows.
/// Items hear "OnSelectItem" and "OnUnSelectItem".
class UIGridSelected final : public Component {
public:
    enum class SortType { none, x }; // as they stand below their parent, or from left to right
    enum class Alighnment { Horizental, Vertical, Both };

    Ref<Object> nodesParent; // of the items; its own object when none
    SortType sortType = SortType::none;
    Alighnment alighn = Alighnment::Horizental; // how the camera follows
    std::vector<Ref<Object>> forwardOnSelect;   // hear "OnSelectItem" with the item
    float scrollStrength = 10;                  // see UISpringPosition
    bool pcStyleScroll = false;                 // the camera moves only when the item has left the view

    std::string name;          // under which the choice is remembered on this machine; each grid needs its own
    bool saveSelected = false; // remembers it
    bool readSelected = true;  // begins with it
    int firstTimeSelected = 0; // when there is none; -1: nothing
    bool freez = false;        // keeps its first choice
    bool unfreezOnEnable = false;

    Object* Selected() const { return selected.Get(); }
    void Select(Object* item);        // null: nothing
    void ForceSelected(Object* item); // also when frozen. The item before hears nothing
    void GoNext(bool loop) { Step(1, loop); }
    void GoBack(bool loop) { Step(-1, loop); }

    void FollowKeys(); // one on when A, D or an arrow went down that the interface had no use for

    static UIGridSelected* Of(const Object& item); // null: no grid has it

    std::vector<Ref<Object>> SortedChilds;          // the items
    void CalculatedSorted();                        // after some came or went
    int GetSelectedIndex(const Object* item) const; // -1: it isn't one
    Object* getNearest() const;                     // to the middle
    void Clear();                                   // destroys the items

    void OnUserDataChanged();
    void OnArrow(Object* focus); // such keys choose as they go along the row, and begin at what is chosen
    void OnScroll(float notches) { Step(notches > 0 ? -1 : 1, false); }

    static void Describe(Description<UIGridSelected>& grid);
    void OnEnable() override;
    void OnFrame() override;

private:
    Object& Container() const { return nodesParent ? *nodesParent : object; }
    Object* ItemWith(Object* part) const; // null: it belongs to none
    void Step(int by, bool loop);
    void Restore();
    void Tell(Object* item);
    void Follow();
    void SpringTo(const Vector3& target, bool inWorld);

    Ref<Object> selected, oldSelected;
    bool doScroll = false; // on its way to the chosen item
};

/// Tells everything on its object that the player's data has changed.
class UserDataCallBack final : public Component {
public:
    void UserDataIsChanged() { object.Send("OnUserDataChanged"); }

    static void Describe(Description<UserDataCallBack>& relay) {
        relay.Messages<&UserDataCallBack::UserDataIsChanged>();
    }
};
