#include "platform/ui/UIGrid.h"

static const Register<UIGrid> registerGrid;
static const Register<UITable> registerTable;
static const Register<UISharedRow> registerSharedRow;

static std::vector<Object*> ActiveChildren(const Object& object) {
    std::vector<Object*> active;
    std::ranges::copy_if(object.Children(), std::back_inserter(active), &Object::IsActive);
    return active;
}

/// Those that stretch over their part of a line get as much as the others.
static void ShareLine(Object& child, std::size_t column, std::size_t perLine) {
    UIArea* const area = child.Get<UIArea>();
    if (!area || area->to.x == area->from.x) return;
    area->from.x = float(column) / float(perLine);
    area->to.x = float(column + 1) / float(perLine);
}

/// As seen by those who read from the left; Arabic mirrors it.
static void Put(Object& child, const Vector2& position) {
    if (UIArea* area = child.Get<UIArea>()) {
        if (area->to.x == area->from.x) area->offset.x = position.x; // one that stretches keeps its place in the line
        area->offset.y = position.y;
        return;
    }
    const Vector3 place(UIArea::rightToLeft ? -position.x : position.x, position.y, child.LocalPosition().z);
    if (place != child.LocalPosition()) child.SetLocalPosition(place);
}

void UIGrid::Describe(Description<UIGrid>& grid) {
    using G = UIGrid;
    grid.Fields<&G::arrangement, &G::cellWidth, &G::cellHeight, &G::maxPerLine>();
    grid.Messages<&G::Reposition>();
}

void UIGrid::OnLateFrame() {
    const int count = int(ActiveChildren(object).size());
    const bool isMirrored = std::exchange(wasRightToLeft, UIArea::rightToLeft) != UIArea::rightToLeft;
    if (count != shownCount || isMirrored || repositionNow) Reposition();
}

void UIGrid::Reposition() {
    repositionNow = false;
    const std::vector<Object*> children = ActiveChildren(object);
    shownCount = int(children.size());
    const int perLine = maxPerLine > 0 ? maxPerLine : std::max(shownCount, 1);
    for (int i = 0; i < shownCount; ++i) {
        const bool isRow = arrangement == Arrangement::Horizontal;
        const int column = isRow ? i % perLine : i / perLine, row = isRow ? i / perLine : i % perLine;
        Put(*children[std::size_t(i)], {float(column) * cellWidth, -float(row) * cellHeight});
    }
}

void UITable::Describe(Description<UITable>& table) {
    table.Fields<&UITable::columns, &UITable::fromEnd, &UITable::padding, &UITable::frame>();
}

void UITable::OnStart() {
    if (frame) leastHeight = frame->size.y;
}

void UITable::OnLateFrame() {
    const std::vector<Object*> children = ActiveChildren(object);
    const std::size_t perLine = columns > 0 ? std::size_t(columns) : std::max<std::size_t>(children.size(), 1);
    std::vector<float> widths(perLine), heights(children.size() / perLine + 1);
    const auto boxOf = [](const Object& child) {
        const Rect box = UIBoxOf(child);
        const Vector2 scale(child.LocalScale().x, child.LocalScale().y);
        return Rect{Scale(box.low, scale), Scale(box.high, scale)};
    };
    for (std::size_t i = 0; i < children.size(); ++i) {
        if (columns > 1) ShareLine(*children[i], i % perLine, perLine);
        const Vector2 size = boxOf(*children[i]).Size();
        widths[i % perLine] = std::max(widths[i % perLine], size.x);
        heights[i / perLine] = std::max(heights[i / perLine], size.y);
    }

    const float width = std::accumulate(widths.begin(), widths.end(), padding.x * float(perLine - 1));
    const float start = fromEnd ? -width : 0;
    Vector2 pen(start, 0);
    for (std::size_t i = 0; i < children.size(); ++i) {
        const Rect box = boxOf(*children[i]);
        const float toStart = UIArea::rightToLeft ? box.high.x : -box.low.x;
        Put(*children[i], pen + Vector2(toStart, -box.high.y));
        pen.x += widths[i % perLine] + padding.x;
        if ((i + 1) % perLine == 0) pen = {start, pen.y - heights[i / perLine] - padding.y};
    }
    const UIArea* const own = object.Get<UIArea>();
    if (!frame || !own) return;
    const auto lines = (children.size() + perLine - 1) / perLine;
    const float height = std::accumulate(heights.begin(), heights.end(), padding.y * (float(lines) - 1));
    frame->size.y = std::max(leastHeight, height - own->size.y); // which holds the space around the rows
}

void UISharedRow::Describe(Description<UISharedRow>& row) { row.Fields<&UISharedRow::gap>(); }

void UISharedRow::OnLateFrame() {
    const std::vector<Object*> children = ActiveChildren(object);
    const float count = float(children.size());
    for (std::size_t i = 0; i < children.size(); ++i) {
        UIArea* const area = children[i]->Get<UIArea>();
        if (!area) continue;
        const float index = float(i);
        area->from.x = index / count;
        area->to.x = (index + 1) / count;
        area->size.x = -gap * (count - 1) / count;
        area->offset.x = gap * (index - (count - 1) / 2) / count;
    }
}
