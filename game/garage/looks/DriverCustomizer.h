#pragma once

class Animation;

/// The driver beside his car in the garage: a racer, or in the football garage a footballer with his ball. The one who
/// sits in the car later on looks like him.
class DriverCustomizer : public Component {
public:
    struct Combination {
        std::string name = "Combo";
        std::string body_texture; // the picture of a suit

        static void Describe(Description<Combination>& suit);
    };

    Ref<Object> driver1, driver2;                                   // racer and footballer
    std::vector<Combination> colorCombinations, colorCombinations2; // their suits; the first one is worn at first
    Ref<Animation> ballAnim;
    bool showsFootballer = false; // in this garage

    // What the player chose.
    static bool IsFootballer(); // by the garage that he was last in
    static std::string DriverBodyTexture();
    static void SetDriverBodyTexture(std::string_view suit);
    static std::string Helmet(); // its template
    static void SetHelmet(std::string_view helmet);

    void Change(); // to the next suit
    void ChangeHelmet();
    void ChangeBody();

    void playAnimation();
    void playSelectAnimation();
    void playLookAtAnimation();

    void OnUserDataChanged() { Reset(); }
    void OnSelectItem();                                    // another car stands there
    void OnGameObjectMouseDown() { playLookAtAnimation(); } // the player touches him

    static void Describe(Description<DriverCustomizer>& customizer);
    void OnCreate() override { ShowFigure(); }
    void OnStart() override { Reset(); }

private:
    void Reset();
    void ShowFigure() const;
    Object* Figure() const;
    void CalmBall();

    bool playedSelectAnimation = false;
};
