/*
 * Splits a scrolled distance into whole entries, kept in `index`, and a rest, kept in `offset`.
 */
#include "game/ui/widgets/CellScroll.h"

void CellScroll::Move(float distance) {
    const int last = count - rowsCount;
    if (last <= 0 || cellSize <= 0) {
        index = 0;
        offset = 0;
        return;
    }
    offset += distance;
    // With cells of 100, an offset of 250 gives ceil(2.5) - 1 = 2 entries and leaves 50.
    const float cells = std::max(std::ceil(std::abs(offset) / cellSize) - 1, 0.0f); // one whole cell may remain
    const float way = std::copysign(std::min(cells, float(count)), offset);
    index = std::clamp(index + int(way), 0, last);
    offset = std::clamp(offset - way * cellSize, index == 0 ? 0 : -cellSize, index == last ? 0 : cellSize);
}

void CellScroll::Reveal(int entry) {
    // With 5 rows, entry 9 needs a first entry from 5 to 9, so an index of 2 becomes 5.
    const int first = std::clamp(index, entry - rowsCount + 1, entry);
    offset = std::clamp(offset + float(index - first) * cellSize, -cellSize, cellSize);
    index = first;
}
