"""What the pitches of city and arena share."""
import math

import kit


def goal(frame, name, at, side, scale, root):
    """A goal at that end (-1 or 1) of a pitch, as props.goal() draws it. Nobody drives through its net."""

    def solid(part, size, ahead, aside, middle):
        size = [length * scale for length in size]
        place = (at[0] + side * ahead * scale, at[1] + aside * scale, middle * scale)
        kit.collision_box(f"{name}_{part}", size, place, parent=root)

    kit.instance(frame, name + "Frame", at, -side * math.pi / 2, scale, root)
    for post in (1, -1):
        solid(f"{post}_post", (0.28, 0.28, 4), 0, post * 6, 2)
        solid(f"{post}_net", (2.88, 0.16, 4), 1.52, post * 6, 2)
    solid("net", (0.2, 12, 4), 3, 0, 2)
    solid("bar", (0.24, 12, 0.24), 0, 0, 4)
