"""Darkens the backdrops where red, blue and grey texts stand.

A panel only halves what lies beneath it, so a black ground needs a black backdrop too. Every darkened place ends at
an edge or a rule of its panel.
"""
import numpy as np
from pixels import rgb
import style as T

ALWAYS_WITH_CHAT = ('joinback', 'gamecn', 'gamebn')
SOMETIMES_WITH_CHAT = ('gametr', 'gameti', 'gamemn', 'gametrn', 'gamecar', 'gamecai')
RULE = '587c84'          # shows as a faint line through a panel


def darken(name, picture):
    """Returns the backdrop of that name with its dark places."""
    if name in ALWAYS_WITH_CHAT + SOMETIMES_WITH_CHAT:             # the chat has no tabs yet, and so no black page
        picture = 0.74 * np.maximum(picture, 0) ** 1.35
    if name in ALWAYS_WITH_CHAT:
        picture[T.area(T.CHAT)] = 0
    if name.startswith('game'):
        picture[T.area(T.HEADING)] = 0
    if name.startswith('deb'):
        picture[T.area(T.LEFT)] *= 0.2
    if name.startswith('player'):
        picture[T.area(T.BRIEFING)] *= 0.15
    if name.startswith('craftm'):                                  # the rows of players who are ready are dark grey
        rows = np.interp(np.arange(480), (88, 158, 190, 255, 285), (0.15, 0.15, 1, 1, 0.15)).astype(np.float32)
        picture[T.area(T.LEFT)] *= rows[T.area(T.LEFT)[0], None, None]
    if name.startswith('craft'):
        foot = picture[T.area(T.CRAFT_FOOT)]
        foot[0], foot[1:] = rgb(RULE), 0
    return picture
