"""Finds the lines along which a field of numbers is zero."""
import numpy as np

# For each of the sixteen ways in which a cell's corners lie above zero, the sides that a line joins. Sides: 0 below,
# 1 right, 2 above, 3 left.
JOINS = {
    1: [(3, 0)],
    2: [(0, 1)],
    3: [(3, 1)],
    4: [(1, 2)],
    5: [(3, 0), (1, 2)],
    6: [(0, 2)],
    7: [(3, 2)],
    8: [(2, 3)],
    9: [(2, 0)],
    10: [(0, 1), (2, 3)],
    11: [(2, 1)],
    12: [(1, 3)],
    13: [(1, 0)],
    14: [(0, 3)],
}


def contours(gx, gy, field):
    """Closed lines through the grid, each an array of (x, y). The field must not be zero at the grid's border."""
    above = (field > 0).astype(int)
    kinds = above[:-1, :-1] + 2 * above[:-1, 1:] + 4 * above[1:, 1:] + 8 * above[1:, :-1]
    after, points = {}, {}
    for row, column in zip(*np.nonzero((kinds > 0) & (kinds < 15))):
        sides = [("h", row, column), ("v", row, column + 1), ("h", row + 1, column), ("v", row, column)]
        for start, end in JOINS[kinds[row, column]]:
            after[sides[start]] = sides[end]
            for side in (sides[start], sides[end]):
                points[side] = crossing(gx, gy, field, *side)
    lines = []
    while after:
        first = side = next(iter(after))
        line = []
        while side in after:
            line.append(points[side])
            side = after.pop(side)
        if side == first:
            lines.append(np.array(line))
    return lines


def crossing(gx, gy, field, kind, row, column):
    """Where the line crosses a side that runs along x ("h") or along y ("v")."""
    other = (row, column + 1) if kind == "h" else (row + 1, column)
    a, b = field[row, column], field[other]
    share = a / (a - b)
    return (
        gx[row, column] + share * (gx[other] - gx[row, column]),
        gy[row, column] + share * (gy[other] - gy[row, column]),
    )
