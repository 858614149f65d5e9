#pragma once

#include "game/ui/widgets/RecycledList.h"

/// Shows thousands of entries of different heights with a handful of rows, as talks have them: the last one stands at
/// the lower edge, and nothing moves under the eyes of who reads further up. The page that owns it says what a row
/// shows:
///
///     list->fill = [this](Object& row, int entry) { return row.Get<Bubble>()->Show(messages[entry]); };
///     list->Show(int(messages.size()));
///
/// The template "ui/UnevenList" is one with all that belongs to it.
class UnevenList final : public ScrolledRows {
public:
    std::string row;    // the template that its rows are made from
    int rowsCount = 16; // more than are seen at once
    Ref<UIArea> window; // that they are seen through

    /// Returns the row's height in screen units, with the gap to the next one.
    std::function<float(Object& row, int entry)> fill;

    void Show(int entries);   // and go to the last one
    void Extend(int entries); // some were added at the end
    void GoToEnd() { Show(count); }

    bool IsAtEnd() const { return last == count - 1 && hidden == 0; }

    void Drag(float distance) override;
    float Reveal(const Object& inRow) override;
    float NotchLength() const override { return 90; }

    static void Describe(Description<UnevenList>& list);
    void OnCreate() override;
    void OnFrame() override;

private:
    Object& RowOf(int entry) const;
    float HeightOf(int entry) const { return fill(RowOf(entry), entry); }
    void MakeRows();
    void Settle();
    void Arrange();

    int count = 0;
    int last = -1;    // the lowest entry that is seen
    float hidden = 0; // how much of it lies below the edge
    Vector2 windowSize;
    std::vector<float> heights; // of the rows
};
