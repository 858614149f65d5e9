#pragma once

#include "platform/ui/UITexture.h"

/// How a player takes a camera where he wants it: one finger or the mouse turns it, a second finger or the right button
/// moves it, spreading two fingers or the wheel brings it nearer, and keys fly it; whoever prefers buttons can have them.
class CameraHands : public Component {
public:
    Vector2 turning; // what is left of a push, screen heights a second
    Vector3 moving;  // the same in the camera's own directions, metres a second

    /// In each frame, by the real clock; without keys while these drive a car.
    void Read(bool hasKeys = true);
    void RunOut(); // after the camera has gone where they push it

    /// Walls, ground and buildings stop a camera; it slides along them.
    static Vector3 FreeWay(const Vector3& from, Vector3 way);

    /// The way round what it looks at, never over the top.
    static Vector3 WayRound(const Vector3& middle, const Vector3& from, const Vector2& turn);

    Ref<UITexture> gestureIcon;
    Ref<Object> pushes;            // the buttons that move it
    std::vector<Ref<Object>> tips; // how to turn, to move and to come closer, each until he has done it
    std::string tipKeys;           // how the names begin under which that is stored
    void ShowTips(bool on);

    // ---- Messages of its buttons ----
    void GestureToggle();

    // While one is held
    void rotateLeft(bool on) { pushedTurn.x = on ? -1 : 0; }
    void rotateRight(bool on) { pushedTurn.x = on ? 1 : 0; }
    void rotateUp(bool on) { pushedTurn.y = on ? 1 : 0; }
    void rotateDown(bool on) { pushedTurn.y = on ? -1 : 0; }
    void moveLeft(bool on) { pushedWay.x = on ? -1 : 0; }
    void moveRight(bool on) { pushedWay.x = on ? 1 : 0; }
    void moveUp(bool on) { pushedWay.y = on ? 1 : 0; }
    void moveDown(bool on) { pushedWay.y = on ? -1 : 0; }
    void zoomIn(bool on) { pushedWay.z = on ? 1 : 0; }
    void zoomOut(bool on) { pushedWay.z = on ? -1 : 0; }

    static void Describe(Description<CameraHands>& hands);

private:
    void Learn(float seconds);

    Vector2 pushedTurn; // by its buttons
    Vector3 pushedWay;
    bool hasTips = true;
    std::array<float, 3> practised{}; // how far he has turned, moved and come closer: screen heights, metres
};
