#!/usr/bin/env python3
"""One game presses every button in the lobby, and takes a screenshot of everything new that it sees.

    tools/tour.py [--rank N] [--cheat "WORDS"]… [--rich] [--line "press NAME"]… [--size 1280x720]
                  [--language ru_RU.UTF-8] [--build quick] [--out DIR] [--depth N] [--from SCREEN]…

Screenshots are named after the buttons that led there. `tour.txt` in the same folder lists these ways, the buttons that
did nothing, and the screens that neither a button nor the Back key closes. --from starts at the screen with this class,
not in the hall; --line runs a script line first, for example to create a guild.
"""
import argparse
import os
import pathlib
import re
import shutil
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
# Buttons that quit the game or start a battle, and touch areas that aren't buttons.
AVOID = re.compile(r"(QuitGame|Logout|ChangeAccount|DeleteAccount|StarFight|FastJoin|Exit)Button|QuitButton|Cell_ready|"
                   r".*(ScrollView|Scroll|View|Anchor)|Mask|BG|Background|Window|NoTouch")
WAYS_OUT = ("CloseButton", "BackButton", "CancelButton", "ReturnButton", "BackBtn", "CancleButton", "QuitTeamButton", "ExitRoomButton")
PASSING = ("Mask", "NextButton", "BGSpriteButton", "ObtainItemFrame", "SkipButton", "Background", "OKButton", "SureButton")
HOME = "MainFrame"
SETTLE = 1.2  # s
RICH = ("rank 60", "vehicle", "crew", "paint", "title", "vip 5000", "card", "wallet 900", "advance", "piece 60", "commander 3 20 10",
        "commander 1 5 1", "strategy", "science", "blueprint", "equip full", "people 40", "chat 40", "rooms 20", "career",
        "give 2001 900000", "give 2002 90000000", "mail 2001 100")


class Game:
    def __init__(self, options, number):
        home = options.out / f"home{number}"
        places = {f"XDG_{kind}_HOME": str(home / kind.lower()) for kind in ("DATA", "CACHE", "CONFIG")} | {"HOME": str(home)}
        for place in places.values():
            os.makedirs(place, exist_ok=True)
        if options.language:
            places["LANG"] = options.language
        self.log = open(options.out / "log.txt", "a")
        width, height = options.size.split("x")
        self.process = subprocess.Popen(
            [f"build/{options.build}/tarskwar", "--headless", "--size", f"{width}x{height}", "--script", "-"], cwd=ROOT,
            env=os.environ | places, stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)

    def type(self, *lines):
        for line in lines:
            self.process.stdin.write(line + "\n")
        self.process.stdin.flush()

    def look(self, wait=0.0):
        """The screen's name, the buttons with their name, position and text, and whether a battle is running."""
        self.type(f"{wait} list", "0 Where")
        buttons = []
        for line in self.process.stdout:
            if where := re.match(r"Where: lines \w+, screen (\S+), ", line):
                if where[1] == "loading":
                    return self.look(1)
                return where[1], buttons, ", battle " in line
            if button := re.fullmatch(r"(\S+) (-?\d+) (-?\d+) (.*)\n", line):
                buttons.append((button[1], int(button[2]), int(button[3]), button[4]))
            elif not line.startswith("Picture"):
                self.log.write(line)
        raise EOFError("the game has ended")

    def tap(self, x, y):
        self.type(f"0 touch 1 down {x} {y}", f"0.1 touch 1 up {x} {y}")

    def press(self, button):
        self.tap(button[1], button[2])
        return self.look(SETTLE)


class Tour:
    def __init__(self, options):
        self.options, self.number, self.pressed, self.seen, self.pictures, self.count = options, 0, {}, set(), [], 0
        self.book = open(options.out / "tour.txt", "w", buffering=1)
        self.start()

    def start(self):
        self.number += 1
        self.game = Game(self.options, self.number)
        self.game.type("0.2 CloseGuide", "0.5 press LoginButton", "0.3 press Mask", "0.5 press Mask", "1 press CreatNameButton",
                       "0.5 see PlayButton", "1 CloseGuide")
        for cheat in self.options.cheat:
            self.game.type(f"0.3 Cheat {cheat}")
        self.go_home()
        if self.options.line:
            self.game.type(*(f"0.5 {line}" for line in self.options.line))
            self.go_home()

    def note(self, text):
        print(text, flush=True)
        self.book.write(text + "\n")

    def shoot(self, way):
        self.count += 1
        name = f"{self.count:03}_" + re.sub(r"[^\w>]+", "", ">".join(way[-3:]))[:90] + ".png"
        picture = self.options.out / name
        self.game.type(f"0 shot {picture}")
        self.game.look()
        small = subprocess.run(["convert", picture, "-resize", "96x54!", "-colorspace", "Gray", "-depth", "8", "gray:-"],
                               stdout=subprocess.PIPE).stdout
        if any(sum(abs(a - b) > 20 for a, b in zip(small, old)) < len(small) / 150 for old in self.pictures):
            picture.unlink()
            self.note(f"nothing new\t{' > '.join(way)}")
            return
        self.pictures.append(small)
        self.note(f"{name}\t{' > '.join(way)}")

    def out_of(self, sight):
        """The button that closes the screen, as a player would choose it. None: use the Back key."""
        names = {one[0]: one for one in reversed(sight[1])}
        return next((names[way] for way in WAYS_OUT + PASSING if way in names), None)

    def go_home(self):
        for attempt in range(150):  # thirty ranks have a page each
            sight = self.game.look(0.5 if attempt else 2)
            names = {one[0]: one for one in sight[1]}
            if sight[2]:
                self.game.type("0 Cheat win", "3 press QuitBtn")
            elif sight[0] == HOME and "PlayButton" in names:
                if "NextButton" not in names:
                    return True
                self.game.press(names["NextButton"])
            elif sight[0] == HOME and "ShowUserVehicleButton" in names:  # the full-screen view of the vehicle
                self.game.press(names["ShowUserVehicleButton"])
            elif way := self.out_of(sight):
                self.game.press(way)
            elif attempt % 3 == 0:
                self.game.type("0 key escape tap")
            else:
                self.game.tap(int(self.options.size.split("x")[0]) // 2, 40)
        self.shoot(["NOWAYHOME"])
        return False

    def limit(self, name):
        return 14 if re.search("Tab|Toggle|Menu|Page", name) else 2

    def next_button(self, sight, offered):
        for button in sight[1]:
            if AVOID.fullmatch(button[0]) or button[0] == sight[0] or button[0] in WAYS_OUT + PASSING[:4]:
                continue
            key = sight[0], button[0]
            words = self.pressed.setdefault(key, set())
            word = button[3] if not re.fullmatch(r"[\d\s:/,.%]*", button[3]) else ""
            if len(words) < self.limit(button[0]) and word not in words:
                words.add(word)
                return button
        return None

    def kind(self, sight):
        return sight[0], frozenset(re.sub(r"\d+", "#", one[0]) for one in sight[1])

    def explore(self, sight, way):
        """Presses all buttons of the screen, and explores the screens that they open."""
        screen = sight[0]
        for _ in range(150):
            button = self.next_button(sight, way)
            if not button:
                return
            new = self.game.press(button)
            step = way + [f"{button[0]}{'=' + button[3][:24] if button[3] else ''}"]
            tab = self.limit(button[0]) > 2
            if new[0] == screen or self.kind(new) not in self.seen:
                self.seen.add(self.kind(new))
                self.shoot(step)
            if new[2]:
                self.go_home()
            elif new[0] != screen and len(way) < self.options.depth and new[0] != HOME:
                self.explore(new, step)
            sight = self.back_to(screen, step)
            if not sight:
                return

    def back_to(self, screen, way):
        for attempt in range(8):
            sight = self.game.look()
            if sight[0] == screen:
                return sight
            if sight[0] == HOME and screen != HOME:
                break
            button = self.out_of(sight)
            if button and attempt < 6:
                self.game.press(button)
            else:
                self.game.type("0 key escape tap")
                self.game.look(SETTLE)
        else:
            self.note(f"NO WAY BACK to {screen} from {self.game.look()[0]}: {' > '.join(way)}")
            self.shoot(["NOWAYBACK"] + way)
            self.go_home()
        return None

    def run(self):
        sight = self.game.look()
        self.shoot([sight[0]])
        for name in self.options.begin or [HOME]:
            # explore() ends early if it can't return to the screen: continue with the remaining buttons
            for _ in range(3):
                if name != HOME:
                    self.game.type(f"0 OpenUI {name}")
                    sight = self.game.look(1.5)
                    if sight[0] == HOME:
                        break
                    self.shoot([name])
                self.explore(sight, [name])
                self.go_home()
                sight = self.game.look()
        self.game.type("0 Quit")


def main():
    arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    arguments.add_argument("--rank", type=int, default=1)
    arguments.add_argument("--cheat", action="append", default=[])
    arguments.add_argument("--rich", action="store_true")
    arguments.add_argument("--line", action="append", default=[])
    arguments.add_argument("--size", default="1280x720")
    arguments.add_argument("--language", default="")
    arguments.add_argument("--build", default="quick")
    arguments.add_argument("--depth", type=int, default=5)
    arguments.add_argument("--out", type=pathlib.Path, default=ROOT / "build/tour")
    arguments.add_argument("--from", dest="begin", action="append", default=[])
    options = arguments.parse_args()
    options.out = options.out.resolve()
    subprocess.run([ROOT / "setup", "imagemagick"], check=True)  # compares the screenshots
    shutil.rmtree(options.out, ignore_errors=True)
    options.out.mkdir(parents=True)
    if options.rank > 1:
        options.cheat.insert(0, f"rank {options.rank}")
    if options.rich:
        options.cheat = list(RICH) + options.cheat
    try:
        Tour(options).run()
    except (EOFError, BrokenPipeError):
        sys.exit(f"the game has ended; {options.out}/log.txt tells why")


if __name__ == "__main__":
    main()
