#!/usr/bin/env python3
"""Four whole games fight over bad connections. In each battle, one of them is killed and restarted.

    tools/bad_line.py [--seed N] [--folder DIR] [--build play] [BATTLE…]

The server and the games are separate processes. The tool logs what each player sees in every battle, and reports faults:
players are disconnected or stop moving, see another battle than the others, find their vehicle in another position, see
no result or two, or earn something else than the result says, or the server takes their game for a modified one. Build
the play preset first, or choose another one with --build. The folder contains the logs. With --guests, two of them play
with the games of another project folder, such as the last release's.
"""
import argparse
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

ROOT = pathlib.Path(os.environ.get("GAME", pathlib.Path(__file__).resolve().parent.parent))
LINE = ["--delay", "0.2", "--stall", "1", "--split", "20"]
SPEED = 20  # m/s: no vehicle is faster
TURNS = 20  # game frames per second

# How the players enter the battle, which of them is killed, and when. In a room, the last player is a spectator.
BATTLES = [
    ("alone", 1, "fighting"), ("alone", 2, "loading"), ("alone", 3, "reading"), ("alone", 0, "ending"),
    ("team", 1, "loading"), ("team", 2, "fighting"), ("team", 3, "reading"),
    ("room", 3, "watching"), ("room", 1, "fighting"), ("room", 2, "loading"),
]
HOME = {"alone": "MainFrame", "team": "MatchTeamFrame", "room": "FreedomRoomFrame"}
RESULT = "BattleResultFrame"


class Fault(Exception):
    pass


def wait(good, seconds, pause=0.25):
    end = time.monotonic() + seconds
    while not (found := good()) and time.monotonic() < end:
        time.sleep(pause)
    return found


def together(players, work):
    """Runs `work` for all players in parallel, and then raises all their faults together."""
    faults = []

    def one(player):
        try:
            work(player)
        except Fault as fault:
            faults.append(f"{player.name} {fault}")

    threads = [threading.Thread(target=one, args=(player,)) for player in players]
    for thread in threads:
        thread.start()
    for thread in threads:
        thread.join()
    if faults:
        raise Fault("; ".join(faults))


def start(log, program, *arguments, **more):
    # With raised priority, because the games run in real time.
    raised = 'echo -8 >/proc/self/autogroup 2>/dev/null; exec "$0" "$@"'
    return subprocess.Popen(["setsid", "bash", "-c", raised, program, *map(str, arguments)],
                            cwd=program.parents[2], stderr=log, **more)


def start_server(log, programs, folder, *more, port=0):
    """Returns the process and its port, which the system chooses if it is 0."""
    begin = os.path.getsize(log.name)
    server = start(log, programs / "tarskwar-server", "--port", port, "--state", folder / "state", "--cheats", "*", *more,
                   stdout=log)
    for _ in range(300):
        with open(log.name) as text:
            text.seek(begin)
            if listens := re.search(r"listening at [\d.]+:(\d+)\n", text.read()):
                return server, int(listens[1])
        time.sleep(0.1)
    raise SystemExit(f"the server doesn't start: {log.name}")


class Sight:
    """The output of the game's command "Where"."""

    def __init__(self, text):
        self.text, self.at = text, time.monotonic()
        self.lines, self.screen = re.match(r"Where: lines (\w+), screen (\S+),", text).groups()
        self.result = re.search(r"result (\S+) score (\S+) silver (\d+)", text)
        battle = re.search(r", battle (\S+) turn (-?\d+) score \S+ (\w+)", text)
        self.battle, self.turn, self.phase = (battle[1], int(battle[2]), battle[3]) if battle else (None, 0, None)
        self.vehicles = {int(i): tuple(map(int, rest)) for i, *rest in re.findall(r"(\d+) at (-?\d+) (-?\d+) hp (-?\d+)", text)}
        own = re.search(r" vehicle (\d+) at", text)
        self.own = int(own[1]) if own else None

    def fights(self):
        return self.phase == "fights" and self.screen != "loading"


class Player:
    """A whole game, controlled by script lines on its standard input."""

    def __init__(self, name, folder, port, programs):
        self.name, self.port, self.home, self.programs = name, port, folder / name, programs
        self.start()

    def start(self):
        places = {f"XDG_{kind}_HOME": str(self.home / kind.lower()) for kind in ("DATA", "CACHE", "CONFIG")}
        for place in places.values():
            os.makedirs(place, exist_ok=True)
        self.log = open(self.home / "log.txt", "a", buffering=1)
        self.answers, self.sight, self.buttons, self.listed = 0, None, {}, {}  # positions of all visible buttons, by name
        self.process = start(subprocess.STDOUT, self.programs / "tarskwar", "--headless", "--fps", 20, "--player", self.name,
                             "--server", f"127.0.0.1:{self.port}", "--script", "-", env=os.environ | places,
                             stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
        threading.Thread(target=self.listen, args=(self.process,), daemon=True).start()

    def listen(self, process):
        for line in process.stdout:
            if line.startswith("Where: "):
                self.sight, self.answers = Sight(line), self.answers + 1
            elif button := re.fullmatch(r"(\S.*?) (-?\d+) (-?\d+) .*\n", line):
                self.listed.setdefault(button[1], []).append((button[2], button[3]))
            else:
                self.log.write(time.strftime("%H:%M:%S ") + line)

    def type(self, *lines):
        try:
            for line in lines:
                self.process.stdin.write(f"0 {line}\n")
            self.process.stdin.flush()
        except BrokenPipeError:
            raise Fault("has ended") from None

    def look(self):
        answers, self.listed = self.answers, {}
        self.type("list", "Where")
        if not wait(lambda: self.answers != answers, 30, 0.01):
            raise Fault("doesn't answer")
        self.buttons = self.listed
        return self.sight

    def until(self, good, seconds, what):
        if not wait(lambda: good(self.look()), seconds):
            raise Fault(f"isn't {what}: {self.sight.text.strip()} {sorted(self.buttons)}")
        return self.sight

    def press(self, *buttons):
        def offered(sight):
            if sight.screen == "MilitaryUpFrame" and button != "Mask":  # a promotion may appear at any time
                self.type("press Mask")
                time.sleep(1)
                return False
            return button in self.buttons
        for button in buttons:
            self.until(offered, 60, f"offered {button}")
            self.type(f"press {button}")

    def enter(self, screen="MainFrame"):
        """Goes to a screen from any other one, and closes pop-ups on the way."""
        def there(sight):
            if sight.screen == screen and self.buttons.keys() & {"PlayButton", "StarFightButton"}:
                return True
            for button in ("LoginButton", "CreatNameButton", "Mask", "Background", "NextButton", "CloseButton"):
                if button in self.buttons and sight.screen != RESULT:
                    self.type(f"press {button}")
                    time.sleep(1)
                    break
            return False
        for _ in range(2):  # pop-ups may appear with a delay
            self.until(there, 200, f"at {screen}")
            time.sleep(1.5)

    def kill(self):
        self.process.kill()
        self.process.wait()


class Evening:
    def __init__(self, folder, seed, programs, guests):
        self.folder, self.random, self.faults, self.unit = folder, random.Random(seed), 0, "alone"
        shutil.rmtree(folder, ignore_errors=True)
        folder.mkdir(parents=True)
        self.book = open(folder / "evening.txt", "w", buffering=1)
        self.log = open(folder / "server.txt", "w")
        self.server, port = start_server(self.log, programs, folder, *LINE)
        self.players = [Player(name, folder, port, theirs)
                        for name, theirs in (("ann", programs), ("bob", guests), ("cem", programs), ("dan", guests))]

    def note(self, text):
        line = f"{time.strftime('%H:%M:%S')} {text}"
        print(line, flush=True)
        self.book.write(line + "\n")

    def fault(self, text):
        self.faults += 1
        self.note(f"  WRONG: {text}")

    def end(self):
        for player in self.players:
            player.kill()
        self.server.send_signal(signal.SIGTERM)
        self.server.wait()
        for line in (self.folder / "server.txt").read_text().splitlines():
            if "refused in battle" in line:
                self.fault(line)

    def meet(self):
        """Creates new players, with a rank that allows teams and rooms."""
        for player in self.players:
            player.type("CloseGuide")
        together(self.players, Player.enter)
        for player in self.players:
            player.type("Cheat rank 5")
        together(self.players, lambda one: one.until(lambda sight: sight.screen == "MilitaryUpFrame", 60, "promoted"))
        together(self.players, Player.enter)

    def silver(self):
        """What each player has, without the present for the lesson after the first battle."""
        with sqlite3.connect(f"file:{self.folder}/state/state.db?mode=ro", uri=True, timeout=10) as db:
            return dict(db.execute("SELECT role, amount - 300 * EXISTS (SELECT 1 FROM tally WHERE role = money.role AND "
                                   "name = 'guide.steel') FROM money WHERE currency = 2"))

    # ---- starting a battle

    def gather(self, unit):
        first, *others = self.players
        if self.unit != "alone":
            together(self.players, lambda one: (one.press("QuitTeamButton"), one.enter()))
        self.unit = unit
        if unit == "team":
            first.press("MoreModes", "MoreGameButton", "InvitePlayer", "SelectAllButton", "sureButton")
            together(others, lambda one: one.press("SureButton"))
        if unit == "room":
            first.press("MoreModes", "RoomGameButton", "CreateButton", "CreateButton", "OKButton")
            first.until(lambda sight: sight.screen == HOME["room"], 30, "in their room")
            for one in others:
                one.press("MoreModes", "RoomGameButton", "FastJoinButton")
                one.until(lambda sight: sight.screen == HOME["room"], 30, "in the room")
            others[-1].press("SpectatorButton", "TempItem_0")
            time.sleep(2)
            others[-1].press("CloseButton")

    def begin(self, unit):
        if unit == "alone":
            return together(self.players, lambda one: one.press("MoreModes", "SingleGameButton", "ModeItem"))
        first, *others = self.fighters
        together(others, lambda one: one.press("StarFightButton"))
        time.sleep(3)
        first.press("StarFightButton")

    # ---- during a battle

    def kill(self, player, away):
        self.note(f"  {player.name} is killed: {player.sight.text.strip()[:150]}")
        player.kill()
        time.sleep(away)
        player.start()
        player.press("LoginButton")

    def leave_and_return(self, player):
        """Kills and restarts a player's game while the others drive on, and compares the vehicle's position with what they see."""
        player.press("PadStop") if player in self.fighters else None
        time.sleep(3)
        left = player.look()
        self.kill(player, self.random.choice((1, 3, 8)))
        back = player.until(Sight.fights, 120, "back in the battle")
        seen = next(one for one in self.players if one is not player).look()
        if (left.battle, left.own) != (back.battle, back.own):
            self.fault(f"{player.name} was in {left.text}and is back in {back.text}")
        if back.own is not None:
            far = [distance(back.vehicles[back.own], other.vehicles[back.own]) for other in (left, seen)]
            self.note(f"  {player.name} is back, {far[0]:.0f} m from where they stopped, {far[1]:.0f} m from where others see them")
            if far[1] > 5:
                self.fault("the vehicle is elsewhere")

    def fight(self, seconds, victim=None):
        absent = threading.Thread(target=self.guarded, args=(self.leave_and_return, victim)) if victim else None
        end, behind = time.monotonic() + seconds, {}
        for one in self.fighters:
            if one is not victim:
                one.type("Fight")
        if absent:
            absent.start()
        while time.monotonic() < end or absent and absent.is_alive():
            present = [one for one in self.players if one is not victim or not absent.is_alive()]
            for one in present:
                if one in self.fighters:
                    one.type(f"key {self.random.choice('wasdwww')} tap")
                sight = one.look()
                if not sight.fights() or sight.lines == "asking":
                    self.fault(f"{one.name} isn't fighting: {sight.text.strip()[:200]}")
            begun = {one.name: one.sight.at - one.sight.turn / TURNS for one in present}
            for name, at in begun.items():
                behind[name] = max(behind.get(name, 0), round(at - min(begun.values()), 1))
            time.sleep(0.5)
        self.note(f"  seconds behind the first, at most: {behind}")
        if max(behind.values()) > 4:
            self.fault("a player has stopped receiving game frames")

    def guarded(self, work, *what):
        try:
            work(*what)
        except Fault as fault:
            self.fault(str(fault))

    def apart(self):
        """How each player's battle differs from the first player's. Positions may differ by the distance that a vehicle can have
driven since then."""
        first, *others = [one.look() for one in self.players]
        found = {}
        for player, sight in zip(self.players[1:], others):
            far = 8 + SPEED * abs(sight.turn - first.turn) / TURNS
            if sight.battle != first.battle or sight.vehicles.keys() != first.vehicles.keys():
                found[player.name] = f"{sight.battle} {sorted(sight.vehicles)}"
            elif wrong := [i for i, at in sight.vehicles.items() if distance(at, first.vehicles[i]) > far]:
                found[player.name] = f"vehicles {wrong} elsewhere"
        return found

    def compare(self):
        # Actions may arrive late; then the game catches up.
        if not wait(lambda: not self.apart(), 10, 0.5):
            self.fault(f"they see different battles: {self.apart()}")

    # ---- after a battle

    def read(self, player):
        return player.until(lambda sight: sight.screen == RESULT and sight.result, 90, "reading the result").result.groups()

    def close(self, player):
        if player in self.fighters:
            player.press("QuitBtn")
        if self.unit == "alone":
            player.enter()
        player.until(lambda sight: sight.screen == HOME[self.unit], 60, f"home in {HOME[self.unit]}")
        if wait(lambda: player.look().screen == RESULT, 5):
            raise Fault("reads the result twice")

    def battle(self, number):
        unit, who, when = BATTLES[number - 1]
        victim = self.players[who]
        self.note(f"battle {number}: {unit}, {victim.name} is killed {when}")
        if self.unit != unit:
            self.gather(unit)
        self.fighters = self.players[:3] if unit == "room" else self.players
        before = self.silver()
        self.begin(unit)
        if when == "loading":
            victim.until(lambda sight: sight.phase == "begins", 60, "loading")
            self.kill(victim, 2)
        together(self.players, lambda one: one.until(Sight.fights, 120, "fighting"))
        self.note(f"  all fight: {[(one.name, one.sight.battle, one.sight.own) for one in self.players]}")
        self.fight(45, victim if when in ("fighting", "watching") else None)
        self.compare()

        self.players[0].type("Cheat win")
        if when == "ending":
            victim.until(lambda sight: sight.phase != "fights", 30, "at the end")
            self.kill(victim, 2)
        results = {}
        together(self.fighters, lambda one: results.update({one.name: self.read(one)}))
        if when == "reading":
            self.kill(victim, 2)
            if (again := self.read(victim)) != results[victim.name]:
                self.fault(f"{victim.name} reads {again} the second time")
        after = self.silver()
        earned = sorted(after[role] - before[role] for role in after if after[role] != before[role])
        promised = sorted(int(silver) for _, _, silver in results.values() if int(silver))
        self.note(f"  results: {results}; silver: {earned}")
        if len({result[:2] for result in results.values()}) > 1:
            self.fault("they read different results")
        if earned != (promised if unit != "room" else []):
            self.fault("they have earned something else")
        together(self.players, self.close)


def distance(a, b):
    return ((a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2) ** 0.5


def main():
    arguments = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    arguments.add_argument("--seed", type=int, default=1)
    arguments.add_argument("--folder", type=pathlib.Path, default=ROOT / "build/bad_line")
    arguments.add_argument("--build", default="play")
    arguments.add_argument("--guests", metavar="PROJECT", type=pathlib.Path, default=ROOT)
    arguments.add_argument("battles", metavar="BATTLE", type=int, nargs="*", default=range(1, len(BATTLES) + 1))
    options = arguments.parse_args()
    evening = Evening(options.folder.resolve(), options.seed,
                      *(root.resolve() / "build" / options.build for root in (ROOT, options.guests)))
    try:
        evening.meet()
        for number in options.battles:
            evening.battle(number)
    except Fault as fault:
        evening.fault(f"{fault}. The evening ends here")
    finally:
        evening.end()
        evening.note(f"{evening.faults} faults")
    sys.exit(evening.faults > 0)


if __name__ == "__main__":
    main()
