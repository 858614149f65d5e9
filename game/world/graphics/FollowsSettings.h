#pragma once

#include "platform/scene/Object.h"

// Things of a level that follow what the player chose on the graphics page, at once.

/// Base of those that look at the settings when they appear, and again whenever the player changes them.
class FollowsSettings : public Component {
public:
    void OnStart() override;

protected:
    virtual void Follow() = 0;
};

/// Spectators, as many as the player wants.
class CrowdEnable : public FollowsSettings {
public:
    Ref<Object> low, medium, hard; // each adds to the one before

    static void Describe(Description<CrowdEnable>& crowd);

protected:
    void Follow() override;
};

/// Snow, rain or sand in the wind.
class MobileWeather : public FollowsSettings {
public:
    Ref<Object> go;

    static void Describe(Description<MobileWeather>& weather);

protected:
    void Follow() override;
};

/// What only shows as a reflection, and goes with them.
class MobileEnableReflections : public FollowsSettings {
public:
    static void Describe(Description<MobileEnableReflections>&) {}

protected:
    void Follow() override;
};

/// Grass that stands, or a plain lawn.
class GrassShader : public FollowsSettings {
public:
    Ref<Object> grassHigh, grassLow;

    static void Describe(Description<GrassShader>& grass);

protected:
    void Follow() override;
};
