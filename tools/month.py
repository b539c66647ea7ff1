#!/usr/bin/env python3
"""Ten whole games play for a simulated month on one server, and press random buttons.

    tools/month.py [--days N] [--players N] [--seed N] [--folder DIR] [--build play]

Every day they play across midnight, complete their tasks, and quit. They prefer buttons that they have rarely pressed.
Afterwards the tool reports what went wrong: games that ended, screens without a way out, and each kind of unusual line in
the logs. The package `faketime` sets the date of all programs. Build the play preset first, or choose another one with
--build.
"""
import argparse
import collections
import os
import pathlib
import random
import re
import shutil
import signal
import sqlite3
import subprocess
import sys
import threading
import time

from bad_line import ROOT, Fault, Player, start_server

RANKS = (1, 4, 6, 8, 9, 10, 11, 12, 13, 15)
LEAVING = {"ExitButton", "QuitGameButton", "LogoutButton", "ChangeAccountButton", "DeleteAccountButton"}
WAYS_OUT = ("CloseButton", "BackButton", "Mask", "Background", "CancelButton", "NextButton", "OKButton", "QuitBtn")
USUAL = re.compile(r"Picture: |It is |: there is no such command|isn't sent: there is no connection")


class Calendar:
    """Sets the date of all programs that this one starts."""

    def __init__(self, file):
        self.file = file
        self.ahead = 0
        self.set(0)
        subprocess.run([ROOT / "setup", "faketime"], check=True)
        library = next(pathlib.Path("/usr/lib").glob("*/faketime/libfaketimeMT.so.1"))
        os.environ.update(LD_PRELOAD=str(library), FAKETIME_TIMESTAMP_FILE=str(file), FAKETIME_CACHE_DURATION="1",
                          FAKETIME_DONT_FAKE_MONOTONIC="1", TZ="UTC")

    def set(self, ahead):
        self.ahead = ahead
        new = self.file.with_suffix(".new")
        new.write_text(f"+{ahead:.0f}" if ahead else "+0")
        new.replace(self.file)

    def now(self):
        return time.time() + self.ahead

    def go_to_midnight(self, before):
        """Moves the date to `before` seconds before the next midnight."""
        now = self.now() + before
        self.set(self.ahead + 86400 - now % 86400)


class Month:
    def __init__(self, options):
        self.folder, self.random, self.faults = options.folder.resolve(), random.Random(options.seed), []
        shutil.rmtree(self.folder, ignore_errors=True)
        self.folder.mkdir(parents=True)
        self.calendar = Calendar(self.folder / "calendar")
        self.log = open(self.folder / "server.txt", "w")
        self.port, self.programs = 0, ROOT / "build" / options.build
        self.pressed, self.worked, self.server = collections.Counter(), collections.Counter(), None
        self.open()
        self.players = []
        self.names = [f"player{i}" for i in range(options.players)]

    def open(self):
        self.server, self.port = start_server(self.log, self.programs, self.folder, port=self.port)

    def note(self, text):
        print(time.strftime("%m-%d %H:%M:%S", time.gmtime(self.calendar.now())), text, flush=True)

    def fault(self, player, text):
        self.faults.append(text)
        shot = self.folder / f"fault{len(self.faults)}.png"
        self.note(f"WRONG: {player.name} {text[:600]} ({shot.name})")
        try:
            player.type(f"shot {shot}")
            time.sleep(1)
        except Fault:
            pass

    def choose(self, player, sight):
        offered = [one for one in player.buttons if one not in LEAVING]
        if not offered:
            return None
        if self.random.random() < 0.12:
            for way in WAYS_OUT:
                if way in offered:
                    return way
        return self.random.choices(offered, [(1 + self.pressed[sight.screen, one]) ** -1.3 for one in offered])[0]

    def live(self, player, end):
        """Presses random buttons until `end`."""
        last, pressed, vain = time.monotonic(), None, 0
        while time.monotonic() < end:
            sight = player.look()
            seen = sight.text, player.buttons
            if pressed and pressed[1] != seen:
                self.worked[pressed[0]] += 1
                vain = 0
            elif pressed and (vain := vain + 1) == 40:
                self.fault(player, f"has pressed forty buttons without effect, last {player.last}: {sight.text.strip()}")
                return
            pressed = None
            if sight.phase == "fights":
                time.sleep(3)
                player.type("Cheat win")
                time.sleep(2)
                last = time.monotonic()
                continue
            if sight.screen == "MatchWaitFrame" and "CancleButton" in player.buttons and self.random.random() < 0.95:
                time.sleep(1)  # matchmaking
                continue
            button = self.choose(player, sight) if sight.screen != "loading" else None
            if button:
                last = time.monotonic()
                pressed = (sight.screen, button), seen
                self.pressed[pressed[0]] += 1
                player.last = f"{sight.screen}: {button}"
                x, y = self.random.choice(player.buttons[button])
                player.type(f"touch 1 down {x} {y}")
                time.sleep(0.1)
                player.type(f"touch 1 up {x} {y}")
                time.sleep(0.3)
            elif time.monotonic() - last > 60:
                self.fault(player, f"has had nothing to press for a minute, after {player.last}: {sight.text.strip()}")
                return
            else:
                time.sleep(0.5)

    def day(self, player, number, end):
        try:
            player.last = "the start"
            player.type("CloseGuide")
            if number == 0:
                player.enter()
                player.type(f"Cheat rank {RANKS[int(player.name[6:]) % len(RANKS)]}")
            else:
                player.press("LoginButton")
                player.until(lambda sight: sight.screen != "loading" and "LoginButton" not in player.buttons, 60, "in the lobby")
            if self.random.random() < 0.6:
                player.type("Cheat task")
            if self.random.random() < 0.2:
                player.type("Cheat wallet 50")
            self.live(player, end)
        except Fault as fault:
            code = player.process.poll()
            if code != 0:  # 0: the player has quit the game by a button
                self.fault(player, f"{fault}, exit code {code}, after {player.last}")

    def play(self, days):
        for number in range(days):
            self.calendar.go_to_midnight(before=30)
            here = [name for name in self.names if number == 0 or self.random.random() < 0.85]
            players = self.players = [Player(name, self.folder, self.port, self.programs) for name in here]
            end = time.monotonic() + 75
            threads = [threading.Thread(target=self.day, args=(one, number, end)) for one in players]
            for thread in threads:
                thread.start()
            for thread in threads:
                thread.join()
            for player in players:
                player.kill()
            if self.server.poll() is not None:
                self.faults.append(f"the server has ended: {self.server.poll()}")
                self.note(self.faults[-1])
                self.open()
            self.note(f"day {number + 1}: {len(self.pressed)} buttons, {len({s for s, _ in self.pressed})} screens")
            self.keep(number + 1)

    def keep(self, day):
        """Saves each player's money; and how often each button was pressed, and how often this changed the screen."""
        with sqlite3.connect(f"file:{self.folder}/state/state.db?mode=ro", uri=True, timeout=10) as db:
            with open(self.folder / "money.txt", "a") as out:
                for line in db.execute("SELECT role, currency, amount FROM money ORDER BY 1, 2"):
                    print(day, *line, sep="\t", file=out)
        with open(self.folder / "buttons.txt", "w") as out:
            for button, times in sorted(self.pressed.items()):
                print(*button, times, self.worked[button], sep="\t", file=out)

    def sum_up(self):
        """Saves each kind of log line once, with its count and an example."""
        kinds = collections.defaultdict(list)
        for file in [self.folder / "server.txt", *self.folder.glob("player*/log.txt")]:
            for line in file.read_text(errors="replace").splitlines():
                if not USUAL.search(line):
                    kinds[re.sub(r"\d+", "#", re.sub(r"^[\d:. -]+", "", line))].append(f"{file.parent.name}: {line}")
        with open(self.folder / "lines.txt", "w") as out:
            for lines in sorted(kinds.values(), key=len):
                out.write(f"{len(lines)} × {lines[0]}\n")
        self.note(f"{len(self.faults)} faults; {len(kinds)} kinds of lines in {self.folder}/lines.txt")


def main():
    arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    arguments.add_argument("--days", type=int, default=30)
    arguments.add_argument("--players", type=int, default=10)
    arguments.add_argument("--seed", type=int, default=1)
    arguments.add_argument("--folder", type=pathlib.Path, default=ROOT / "build/month")
    arguments.add_argument("--build", default="play")
    options = arguments.parse_args()
    month = Month(options)
    try:
        month.play(options.days)
    finally:
        for player in month.players:
            player.kill()
        month.server.send_signal(signal.SIGTERM)
        month.server.wait()
        month.sum_up()
    sys.exit(bool(month.faults))


if __name__ == "__main__":
    main()
