#include "game/ui/widgets/UnevenList.h"

static const Register<UnevenList> registerList;

void UnevenList::Describe(Description<UnevenList>& list) {
    list.Fields<&UnevenList::row, &UnevenList::rowsCount, &UnevenList::window>();
}

void UnevenList::OnCreate() { MakeRows(); }

void UnevenList::MakeRows() {
    while (!row.empty() && int(object.Children().size()) < rowsCount)
        if (!Object::Spawn(row, &object)) break;
    heights.resize(std::size_t(rowsCount));
}

/// Neighbours never share one, and an entry keeps its own while it moves.
Object& UnevenList::RowOf(int entry) const { return *object.Children()[std::size_t(entry % rowsCount)]; }

void UnevenList::Show(int entries) {
    count = entries;
    last = count - 1;
    hidden = 0;
    Arrange();
}

void UnevenList::Extend(int entries) {
    if (IsAtEnd() || entries <= last) return Show(entries);
    count = entries;
    Arrange();
}

void UnevenList::Drag(float distance) {
    hidden -= distance;
    Arrange();
}

float UnevenList::Reveal(const Object& inRow) {
    const auto& rows = object.Children();
    const auto row = std::ranges::find_if(rows, [&](const Object* one) { return one->Holds(&inRow); });
    if (row == rows.end()) return 0;
    const float low = (*row)->Get<UIArea>()->offset.y, height = heights[std::size_t(row - rows.begin())];
    return low < 0 ? -low : std::min(window->Box().Size().y - low - height, 0.0f);
}

/// The window is measured when it is first drawn, and may change its size later. A higher one shows more rows.
void UnevenList::OnFrame() {
    constexpr float lowestRow = 40;
    if (!window || std::exchange(windowSize, window->Box().Size()) == window->Box().Size()) return;
    rowsCount = std::max(rowsCount, int(windowSize.y / lowestRow) + 2);
    MakeRows();
    Arrange();
}

/// The lowest entry is the one that the edge crosses.
void UnevenList::Settle() {
    while (hidden < 0 && last < count - 1) hidden += HeightOf(++last);
    hidden = std::max(hidden, 0.0f);
    for (float height; last > 0 && hidden >= (height = HeightOf(last)); --last) hidden -= height;
}

void UnevenList::Arrange() {
    const float room = window ? window->Box().Size().y : 0;
    if (!fill || room <= 0) return;
    int above = last; // the lowest entry that lies above the window
    for (bool isSettled = false; !isSettled;) {
        Settle();
        float top = -hidden;
        constexpr float beyond = 40; // so that the focus finds the next one
        for (above = last; above >= 0 && above > last - rowsCount && top < room + beyond; --above) {
            Object& shown = RowOf(above);
            const float height = fill(shown, above);
            if (UIArea* const area = shown.Get<UIArea>()) area->offset.y = top;
            heights[std::size_t(above % rowsCount)] = height;
            top += height;
        }
        // Above the first one there is nothing to see, unless there are only a few.
        constexpr float slack = 0.5f;
        isSettled = above >= 0 || top >= room - slack || IsAtEnd();
        if (!isSettled) hidden -= room - top;
    }
    for (int i = 0; i < rowsCount; ++i) {
        const int behindLast = (last - i + rowsCount) % rowsCount;
        Object& row = *object.Children()[std::size_t(i)];
        const bool isSeen = behindLast < last - above;
        if (!isSeen) TakeFocusFrom(row);
        row.SetActive(isSeen);
    }
}
