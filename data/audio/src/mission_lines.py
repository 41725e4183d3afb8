"""Who speaks a mission's messages. The words are those of the mission's source in data/missions/train.

A mission's list has 19 lines: its first sixteen messages in the order of the source, then what team 0 is told when it has
won, when it has earned the bonus, and when it has lost.
"""
import re
from pathlib import Path

SOURCES = Path(__file__).resolve().parents[2] / 'missions' / 'train'
MESSAGES = 16
ENDINGS = {'won': 16, 'bonus': 17, 'lost': 18}
LENGTH = 19

# side, voice (speech.say)
CORKER = ('tovan', ('awb', 0.97, 1.25, 0.87))
ROPER = ('tovan', ('awb', 0.98, 1.45, 0.84))
LIMER = ('kelmarin', ('slt', 0.98, 0.95, 1.02))
LEADWRIGHT = ('kelmarin', ('rms', 1.1, 1.0, 1.06))
OTHER_SIDE = ('kelmarin', ('rms', 1.14, 1.0, 0.95))  # speaks the blue messages

SPEAKERS = {
    '2loosecorks': CORKER, '8softbite': ROPER, '1threeonaline': ROPER,
    '2squaregrid': LIMER, '4dustinthejoint': LIMER, '1threeinarow': LIMER,
    '4twoluggers': CORKER, '4fogsignal': CORKER, '4thelongcut': CORKER,
    '4layingthesill': LEADWRIGHT, '4countedtwice': LEADWRIGHT, '4thelowerstair': LEADWRIGHT,
}


def lines_of(mission):
    """The spoken lines of a mission as {line: (side, voice, words)}."""
    source = (SOURCES / f'{mission}.msn').read_text()
    messages = re.findall(r'^(red|green|blue|yellow) "(.*)"', source, re.M)
    lines = {line: (*(OTHER_SIDE if colour == 'blue' else SPEAKERS[mission]), words)
             for line, (colour, words) in enumerate(messages[:MESSAGES])}
    for ending, line in ENDINGS.items():
        told = re.search(rf'^{ending} (".*")', source, re.M)
        if told:
            lines[line] = (*SPEAKERS[mission], ' '.join(re.findall(r'"(.*?)"', told[1])))
    return lines
