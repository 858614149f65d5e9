#pragma once

#include "game/session/actions/GameAction.h"
#include "platform/base/Debug.h"

/// The base of every kind of action. It makes the kind known to files, whose number for it stands here and nowhere else.
/// From the action's one list of fields it makes the copy, the record in a file and the line for people:
///
///     class SetTimeAction : public ActionOf<SetTimeAction, 12> {
///     public:
///         static constexpr std::string_view ClassName = "SetTimeAction";
///         float GameTime = 0;
///         static void Fields(auto& action, auto&& field) { field("    TimeLeft : ", action.GameTime); }
///     };
///
/// Files hold the fields in this order. A field without a caption is left out of the line. A third value names the last
/// version of the file that didn't have the field yet.
template <class Action, std::uint16_t TypeNumber>
class ActionOf : public GameAction {
public:
    static constexpr std::uint16_t Id = TypeNumber;
    ActionOf() { TypeId = known; }

    static void Fields(auto& /*action*/, auto&& /*field*/) {}

protected:
    std::string_view Name() const override { return Action::ClassName; }
    std::shared_ptr<GameAction> Clone() const override { return std::make_shared<Action>(This()); }

    void WriteFields(BinaryWriter& writer) const override {
        Action::Fields(This(), [&]<class T>(std::string_view, const T& value, float = 0) {
            if constexpr (std::is_arithmetic_v<T>) writer.Write<T>(value);
            else if constexpr (std::is_same_v<T, Vector3>) writer.Write(value);
            else writer.WriteText(value);
        });
    }
    void ReadFields(BinaryReader& reader, float version) override {
        Action::Fields(static_cast<Action&>(*this), [&]<class T>(std::string_view, T& value, float missingUntil = 0) {
            if (missingUntil > 0 && version <= missingUntil) return;
            if constexpr (std::is_arithmetic_v<T>) value = reader.Read<T>();
            else if constexpr (std::is_same_v<T, Vector3>) value = ReadVector3(reader);
            else value = reader.ReadText();
            if constexpr (std::is_floating_point_v<T>) Check(value);
        });
    }
    std::string FieldsText() const override {
        std::string text;
        Action::Fields(This(), [&]<class T>(std::string_view caption, const T& value, float = 0) {
            if constexpr (std::is_same_v<T, Vector3>) return; // none stands in the line
            else if (caption.empty()) return;
            else if constexpr (std::is_same_v<T, bool>) text += Text(caption, value ? "True" : "False");
            else text += Text(caption, value);
        });
        return text + '\n';
    }

private:
    static inline const std::uint16_t known =
        Know(Id, []() -> std::shared_ptr<GameAction> { return std::make_shared<Action>(); });

    const Action& This() const { return static_cast<const Action&>(*this); }
};
