#pragma once

/// How far a long list has been scrolled: by whole entries, and by a part of one. All lengths are screen units.
struct CellScroll {
    int index = 0;      // of the first entry that is seen
    int count = 0;      // of all entries
    int rowsCount = 5;  // entries that are seen at once
    float cellSize = 0; // from one row to the next
    float offset = 0;   // how much further up the rows stand; never more than a cell, either way

    /// Moves the rows up, or down when negative, until the list ends.
    void Move(float distance);

    /// Brings an entry into view, to within a cell: it is seen whole when `offset` has gone back to 0.
    void Reveal(int entry);
};
