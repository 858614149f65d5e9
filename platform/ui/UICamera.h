#pragma once

#include "platform/input/InputEvent.h"
#include "platform/ui/UIWidget.h"

/// Draws one overlay of the interface and hears what the player does to it. The object in front under the pointer gets
/// named messages:
///
///     "OnHover" (bool)     the mouse came or went
///     "OnPress" (bool)     a finger or the mouse button went down on it, or up again
///     "OnClick"            pressed and released on the same object
///     "OnSelect" (bool)    it became the one that typing and keys go to, or no longer is
///     "OnInput" (text)     typed, with "\b" for Backspace and "\r" for Return
///     "OnDrag" (Vector2)   a pressed finger moved, in screen units
///     "OnTouch"            a finger went down on it, or on something in front of it: a list that glides stops
///     "OnDragEnd"          that finger left the screen, when a list had moved with it
///     "OnScroll" (float)   notches of the wheel
///
/// Touches, drags and wheels that it has no use for go to the next object above that has, and then to the camera's own
/// object, so that lists can be moved by their rows. When the focus moves by keys, the camera's object first hears
/// "OnReveal" (Object), and before that "OnArrow" (Object) if arrow keys lead there from another one.
class UICamera : public Component {
public:
    static constexpr int callOrder = 100; // after what puts widgets into rows, also where they have just appeared
    float height = 720; // screen units from the lower edge to the upper one; 576 on phones. Their middle is the origin
    float width = 0;    // at least so many from left to right: on narrow screens all gets smaller. 0: no limit
    int order = 0;      // cameras with a higher order draw later and are touched first
    Ref<Object> shows;  // this object with all below; its own when none. What another camera shows is left out
    Ref<UIArea> window; // the frame that it fills, in another camera's overlay; the whole screen when none
    bool listens = true;
    bool isHidden = false; // for a while; who disables it finds it in front of all others later

    /// What lies in front there, in pixels from the screen's lower left corner; null when there is nothing.
    static Object* ObjectAt(const Vector2& pixel);

    static Vector2 Pointer(); // where it was last, in the same pixels

    static Object* Selected();
    static void Select(Object* object);      // null: none
    static void PassSelection(const Object& from, Object& to); // also that to which keys come back after a click
    static void SelectByKey(Object& object); // and frames it, as if the arrow keys had led there
    static bool PressByKey(Object& object);  // heard as under a finger; false when it can't be seen
    static bool ShowsFocus();                // keys have led there, and no pointer was used since
    static void BeginFocus();                // who has come to a page by keys sees at once where they begin

    static bool IsWriting(); // or has just clicked beside his line

    /// The line that he wrote in before he clicked beside it, and goes on with when he types; null when there is none.
    static Object* LeftLine();

    static bool IsPress(Key key);            // presses what is selected
    static inline bool keysMoveFocus = true; // off while the arrow keys drive a car
    static inline bool returnPresses = false; // also while they do

    /// They choose a first widget; off where they lead through something else.
    static inline bool leftAndRightStart = true;

    static bool ControlIsDown(); // the key that makes commands of letters

    /// While a message about the pointer is delivered: where it is, in an object's own coordinates.
    static Vector2 PointerIn(const Object& object);

    /// While "OnTouch" is delivered: the finger has stopped something that moved, and presses nothing.
    static void TakeTouch();

    /// Of something that this camera shows, since the last frame. In pixels from the screen's lower left corner.
    Vector2 ToScreen(const Vector3& worldPoint) const;
    Vector3 ToWorld(const Vector2& pixel) const;
    Vector2 ViewSize() const; // of what it sees, in screen units

    /// The camera that shows the object; null when none does.
    static UICamera* Of(const Object& object);

    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override;

    static void Describe(Description<UICamera>& camera);

    // ---- For the program ----
    static inline Vector2 screenSize{1280, 720}; // in pixels

    /// True when the interface used the event, so that the game must not.
    static bool Handle(const InputEvent& event);

    /// Draws all cameras over what the framebuffer holds. Returns the number of draw calls.
    static int DrawAll(render::ShaderLibrary& shaders);

private:
    /// One widget or touchable thing in its place, from back to front.
    struct Item {
        Ref<UIWidget> widget;
        Ref<UITouch> touch;
        Placement place; // of the object's coordinates on the screen
        Rect box;
        Color color;
        int clip;
        int depth;
        bool isTurned;

        bool operator==(const Item&) const = default;
    };
    /// What of an object matters here. Looking through its components takes most of the time of laying out, so it is
    /// done again only when they have changed.
    struct Parts {
        std::uint64_t object = 0, lastComponent = 0; // their ids
        std::size_t count = 0;                       // of its components
        UIWidget* widget = nullptr;
        UIArea* area = nullptr;
        UITouch* touch = nullptr;
        UIPanel* panel = nullptr;
    };
    /// What an object passes on to those below.
    struct Above {
        Placement place;
        Vector2 size, pivot; // of the nearest area
        float alpha;
        int clip;
    };
    struct Found {
        UICamera* camera = nullptr;
        Object* object = nullptr;
    };

    void Arrange();
    bool FindView(Above& above); // false when its window isn't there
    void Visit(Object& visited, Above above);
    Parts NextParts(const Object& visited);
    void Fit(Object& fitted, const Parts& own, Above& above);
    void AddItem(const Parts& of, const Above& above);
    void SortByDepth(std::size_t begin);
    void FollowFocus();
    void Fill();
    const Item* ItemAt(const Vector2& pixel) const;

    static Found FindAt(const Vector2& pixel);
    static void SendUp(const Found& found, std::string_view message, const MessageArgument& argument);
    static void Hover(const Vector2& pixel);
    static bool Press(int finger, const Vector2& pixel);
    static bool Move(int finger, const Vector2& pixel);
    static bool Release(int finger, const Vector2& pixel);
    static bool HandleKey(Key key, bool down);
    static void FollowStick(std::string_view axis, float value);
    static void PassTime();
    static Found FirstOfPage();
    static const Item* ItemInFocus();
    static Rect PlaceFrom(const Rect& here, const Item& item);
    static Found FindNext(const Rect& from, const Vector2& direction, const UICamera* view);
    static bool StartFocus(const Vector2& direction);
    static bool MoveFocus(const Vector2& direction);
    static bool StepFocus(bool back);
    static bool FocusOn(const Found& found);
    bool CanReach(const Item& item) const;
    static bool IsInReach(const Object& object);

    static inline std::vector<UICamera*> running; // from back to front
    static inline std::vector<const Object*> rootsWithin; // of what one shows below the root of another
    static inline bool showsFocus = false;                // see ShowsFocus()
    static inline Rect focusFrame;                        // glides to what the keys have selected on the same page

    double shownSince = 0; // real time
    bool hasFocus = false; // draws that frame

    std::vector<Parts> parts; // in the order of visiting
    std::size_t nextParts = 0;
    std::vector<Item> items, lastItems;
    std::vector<ClipArea> clips, lastClips;
    Canvas canvas;
    bool looksDifferent = true;
    Placement view; // of screen units around its middle
    Vector2 eye;    // the point of the world that lies there
    Vector2 viewSize;
};
