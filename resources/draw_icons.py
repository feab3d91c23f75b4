#!/usr/bin/env python3
"""Draws the icons of the equalizer's filter types, Eq/*.tga. Each icon shows the frequency response
of a filter in 26 x 16 pixels. After a change, run this script and commit the new icons."""

import math
import pathlib
import struct

WIDTH, HEIGHT = 26, 16
COLOR = (0x3A, 0x86, 0xD8)  # red, green, blue; visible on light and dark panels
LINE_WIDTH = 1.6
FILL = 0.3  # opacity of the area below the curve


def second_order(numerator, denominator):
    """Returns the magnitude response of a filter. Both polynomials are coefficients of s^2, s and 1."""

    def at(frequency):
        value = [complex(c - a * frequency**2, b * frequency) for a, b, c in (numerator, denominator)]
        return abs(value[0] / value[1])

    return at


BOOST, CUT = 11.5, 3.5  # pixel rows of 0 dB, for filters that boost and for filters that only cut

# Response, octaves from the center to either side, pixel row of 0 dB, decibels per pixel row.
ICONS = {
    "peak": (second_order((1, 2.4, 1), (1, 0.6, 1)), 3.2, BOOST, 1.3),
    "lowshelf": (second_order((2, 4, 4), (2, 2, 1)), 3.2, BOOST, 1.5),
    "highshelf": (second_order((4, 4, 2), (1, 2, 2)), 3.2, BOOST, 1.5),
    "lowpass": (second_order((0, 0, 1), (1, 1.1, 1)), 2.2, CUT, 2.2),
    "highpass": (second_order((1, 0, 0), (1, 1.1, 1)), 2.2, CUT, 2.2),
    "bandpass": (second_order((0, 1, 0), (1, 1, 1)), 4.2, CUT, 2.2),
    "notch": (second_order((1, 0, 1), (1, 1.6, 1)), 2.5, CUT, 2.2),
}


def line_of(response, octaves, zero, decibels):
    """Returns the points of the curve, ten per pixel column. It begins one column before the icon."""
    points = []
    for step in range(-10, WIDTH * 10 + 11):
        x = step / 10
        level = 20 * math.log10(max(response(2 ** (octaves * (2 * x / WIDTH - 1))), 1e-6))
        points.append((x, zero - level / decibels))
    return points


def distance(x, y, start, end):
    """Returns the distance from the point (x, y) to the line segment from `start` to `end`."""
    dx, dy = end[0] - start[0], end[1] - start[1]
    along = max(0, min(1, ((x - start[0]) * dx + (y - start[1]) * dy) / (dx * dx + dy * dy)))
    return math.hypot(x - start[0] - along * dx, y - start[1] - along * dy)


def draw(points, rest):
    """Yields the opacities of the pixels, row by row. Fills the area between the curve and `rest`."""
    for row in range(HEIGHT):
        for column in range(WIDTH):
            x, y = column + 0.5, row + 0.5
            line = LINE_WIDTH / 2 + 0.5 - min(distance(x, y, *piece) for piece in zip(points, points[1:]))
            area = min(y - points[10 + column * 10 + 5][1], rest - y)
            yield max(min(line, 1), FILL * min(max(area, 0), 1))


def tga(opacities):
    """Returns a TGA file: 32 bits per pixel, not premultiplied by alpha, the top row first."""
    header = struct.pack("<BBBHHBHHHHBB", 0, 0, 2, 0, 0, 0, 0, 0, WIDTH, HEIGHT, 32, 0x28)
    red, green, blue = COLOR
    pixels = b"".join(bytes((blue, green, red, round(255 * opacity))) for opacity in opacities)
    return header + pixels + bytes(8) + b"TRUEVISION-XFILE.\0"


if __name__ == "__main__":
    folder = pathlib.Path(__file__).parent / "Eq"
    for name, (response, octaves, zero, decibels) in ICONS.items():
        line = line_of(response, octaves, zero, decibels)
        icon = draw(line, rest=BOOST if zero == BOOST else HEIGHT + 1)
        (folder / f"{name}.tga").write_bytes(tga(icon))
