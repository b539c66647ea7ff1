#!/usr/bin/env python3
"""economy.py: simulates three months of a player who fights twelve battles per evening: what they earn, and what they can pay for.

Run it after changing prices or rewards. Ranks, rewards, tasks, missions and the calendar come from the game's tables; income.tsv
contains all other income, purchases.tsv everything that players can pay for. Players save for the next purchase of each line at
the same time: an item is shared by all lines that currently need it, and kept for later if none does."""
import collections
import csv
import math
import pathlib

HERE = pathlib.Path(__file__).resolve().parent
DATA = HERE.parents[1] / "data"
BATTLES, EXPERIENCE, SILVER = 12, 310, 6200  # per evening; earned in an average battle
FIRST = 1.1  # the day's first victory counts twice
MISSIONS = 3  # rewarded victories per evening; one of these modes is open each day
DAYS = 7 / 5  # between two evenings
LONG = 15  # longer waits for a purchase are reported, in evenings
SHOWN = {1: "the first evening", 5: "the first week", 22: "the first month", 65: "the third month"}

# The names of items in income.tsv and purchases.tsv. WORTH: what one item counts as: manuals as their experience, found
# weapons as the steel that they give when dismantled.
NAMES = {1000: "scrap", 1001: "steel", 1002: "parts", 1003: "optics", 1004: "composite", 1005: "core", 2001: "gold",
         2002: "silver", 2003: "fuel", 2019: "plan", 2021: "tins", 3101: "crate", 3102: "crate of choice", 3103: "locked crate", 3104: "key", 3105: "crate",
         1009: "name card", 6005: "crew", 6017: "crew", 6032: "crew", 8001: "commander", 6101: "badge", 8101: "medal", 8102: "letter", 705178: "ticket"}
NAMES |= dict.fromkeys(range(6111, 6116), "note") | dict.fromkeys(range(6201, 6216), "gift")
WORTH = {number: (name, int(row["item_to_param2"]))
         for sheet, first, name in (("crew", 16001, "manual"), ("commander", 16211, "lecture"))
         for row in csv.DictReader((line for line in open(DATA / f"tables/StdItem.{sheet}.tsv", encoding="utf-8") if line[0] != "#"), delimiter="\t")
         if row["id"].isdigit() and first <= (number := int(row["id"])) < first + 5}
WORTH |= {5300 + kind: ("steel", 10) for kind in range(1, 11)} | {5500 + kind: ("steel", 30) for kind in range(1, 11)}
WORTH |= {5600 + 10 * kind + stars: ("advance part", 1) for kind in range(1, 5) for stars in (1, 3, 5)}


def table(path):
    with open(path, encoding="utf-8") as file:
        return list(csv.DictReader((line for line in file if line[0] != "#" and line.strip()), delimiter="\t"))


def std(name): return table(DATA / f"tables/{name}.tsv")


def items(row, item, count):  # "itemid{}", "count{}": sums all numbered columns
    found = collections.Counter()
    for i in range(1, 15) if "{}" in item else [""]:
        if number := int(row.get(item.format(i)) or 0):
            name, worth = WORTH.get(number, (NAMES.get(number, f"item {number}"), 1))
            found[name] += worth * float(row[count.format(i)])
    return found


def together(row, item, count):  # sums all rows that a line such as "1101..1128+3" stands for
    first, _, rest = row["id"].partition("..")
    last, _, step = rest.partition("+")
    rows = (int(last) - int(first)) // int(step or 1) + 1 if rest else 1
    grown = {}
    for name, cell in row.items():
        if not name.startswith(count[:-2]) or not cell: continue
        begin, _, more = cell.partition("+")
        grown[name] = int(begin) * rows + int(more or 0) * rows * (rows - 1) // 2
    return items(row | grown, item, count)


def listed(cell):  # 1001|6,1002|2
    return sum((items(dict(zip(("item", "count"), part.split("|"))), "item", "count") for part in cell.split(",")), collections.Counter())


def price(cell): return {item: float(count) for item, count in (part.rsplit(" ", 1) for part in cell.split(", "))}


ranks = {int(row["rank"]): row for row in std("StdRoleInfo")}
days = {int(row["id"]): row for row in std("StdSign")}
months = {int(row["id"]): row for row in std("StdSignTotle")}
tasks, lessons, start = std("StdTaskChallenge"), std("StdTaskMain"), table(DATA / "server/start.tsv")
daily, boxes, steps = std("StdTaskDaily"), std("StdTaskRate"), std("StdTaskAch")
grades = [row for row in std("StdSports") if int(row["min"]) < 700]  # grades that many players reach in a month
passes = {"1": 7, "11": 11}  # the season's pass and the career pass: ID and the rank that unlocks it
# only the rewards for all players
levels = [row for row in std("StdBattlepassAward") if row["Type"] == "1" and row["BattlepassSeasonID"] in passes]
missions = std("StdPveMode.missions")
finds = collections.defaultdict(list)
for row in table(DATA / "server/battle_rewards.tsv"): finds[row["draw"]].append(row)
income, purchases = table(HERE / "income.tsv"), table(HERE / "purchases.tsv")


class Player:
    def __init__(self): self.rank, self.experience, self.got = 1, 0.0, collections.Counter()

    def take(self, what, times=1.0):
        for item, count in what.items(): self.got[item] += count * times

    def rise(self):
        self.rank += 1
        self.take(items(ranks[self.rank], "itemid{}", "count{}"))

    def find(self):  # winners draw materials twice
        for draw, rows in finds.items():
            rows = [row for row in rows if self.rank >= int(row["rank"])]
            all = sum(float(row["weight"]) for row in rows)
            for row in rows:
                self.take(items(row, "item", "count"), BATTLES * (1.5 if draw == "materials" else 1) * float(row["weight"]) / all)

    def sign(self, evening):
        day = math.ceil((evening - 1) * DAYS)
        month = day // 30 % 2 * 100 + 100
        self.take(items(days[month + day % 30 + 1], "item_id", "item_count"))
        self.take(items(months.get(month + int(day % 30 / DAYS) + 1, {}), "item_id{}", "item_count{}"))

    def play(self, evening):
        self.got.clear()
        self.take({"silver": BATTLES * SILVER * FIRST})
        for row in start if evening == 1 else []: self.take(items(row, "item", "count"))
        self.experience += BATTLES * EXPERIENCE * FIRST
        while evening == 1 and self.rank < 4: self.rise()  # the guide's three battles give these ranks
        while self.rank + 1 in ranks and self.experience >= float(ranks[self.rank]["exp"]):
            self.experience -= float(ranks[self.rank]["exp"])
            self.rise()
        self.find()
        for row in tasks: self.take(items(row, "unLvReward{}", "unLvRewardNum{}"), 3 * 0.7 / len(tasks))  # three a day, not all are done
        drawn = sum(row["taskType"] == "2" for row in daily)
        for row in daily: self.take(items(row, "unLvReward{}", "unLvRewardNum{}"), 4 * 0.8 / drawn if row["taskType"] == "2" else 1)
        # weekly boxes: five evenings open them all
        for row in boxes: self.take(items(row, "Reward{}", "Num{}"), 0.2 if row["RateType"] == "2" else 1)
        for row in steps: self.take(items(row, "Reward{}", "RewardNum{}"), 0.7 / max(SHOWN))  # seven of ten in three months
        if self.rank >= 6:
            for row in grades: self.take(items(row, "rewardid{}", "rewardnum{}"), 1 / 22)  # once a month
        for row in levels:  # four evenings a week reach the last one
            if self.rank >= passes[row["BattlepassSeasonID"]]: self.take(together(row, "Reward{}", "RewardNum{}"), 1 / 22)
        if evening <= len(lessons): self.take(items(lessons[evening - 1], "Reward{}", "RewardNum{}"))
        self.sign(evening)
        if self.rank >= 5: self.take(listed(missions[0][f"Difficulty{min(3, self.rank // 5)}Drop"]), MISSIONS)
        for row in income:
            if self.rank < int(row["rank"]): continue
            self.take({row["item"]: float(row["count"])}, {"battle": BATTLES, "evening": 1, "week": 0.2}.get(row["per"], 1))
            if row["per"] == "once": row["rank"] = "999"


class Line:
    """Purchases of one kind. Players save for the next one."""
    def __init__(self): self.share, self.purchases, self.had, self.savings, self.since, self.longest = 1.0, [], 0, collections.Counter(), 0, (0, "")
    def next(self, rank): return self.purchases[self.had] if self.had < len(self.purchases) and rank >= int(self.purchases[self.had]["rank"]) else None

    def lacks(self, purchase):
        return {item: count - self.savings[item] - pot[item] for item, count in price(purchase["cost"]).items()
                if count > self.savings[item] + pot[item] + 1e-6}

    def pay(self, purchase, evening):
        for item, count in price(purchase["cost"]).items():
            own = min(count, self.savings[item])
            self.savings[item] -= own
            pot[item] -= count - own
        self.had += 1
        self.since = evening


lines, pot = collections.defaultdict(Line), collections.Counter()
for row in purchases:
    if row["share"]: lines[row["line"]].share = float(row["share"])
    lines[row["line"]].purchases += [row] * int(row["times"])


def share_out(got, rank):
    for item, count in got.items():
        savers = [line for line in lines.values() if (purchase := line.next(rank)) and item in price(purchase["cost"])]
        for line in savers: line.savings[item] += count * line.share / sum(one.share for one in savers)
        if not savers: pot[item] += count


def report(evening, rank):
    print(f"\nAfter {SHOWN[evening]} ({evening}): rank {rank}")
    for name, line in lines.items():
        last = line.purchases[line.had - 1]["purchase"] if line.had else "–"
        if purchase := line.next(rank):
            print(f"  {name:13} {line.had:2} of {len(line.purchases):2}: {last}. Next, {purchase['purchase']}, lacks "
                  + ", ".join(f"{count:.0f} {item}" for item, count in line.lacks(purchase).items()))
        elif line.had: print(f"  {name:13} {line.had:2} of {len(line.purchases):2}: {last}")
    print("  unused:", ", ".join(f"{count:.0f} {item}" for item, count in sorted(pot.items()) if count >= 1))


def play():
    player, all_got = Player(), collections.Counter()
    for evening in range(1, max(SHOWN) + 1):
        player.play(evening)
        all_got.update(player.got)
        share_out(player.got, player.rank)
        for line in lines.values():
            if not line.next(player.rank): line.since = evening
            while (purchase := line.next(player.rank)) and not line.lacks(purchase): line.pay(purchase, evening)
            if purchase: line.longest = max(line.longest, (evening - line.since, purchase["purchase"]))
        if evening in SHOWN: report(evening, player.rank)
    return all_got


all_got = play()
print("\nLong waits for a purchase, in evenings")
for name, line in lines.items():
    if line.longest[0] >= LONG: print(f"  {name:13} {line.longest[0]:3}: {line.longest[1]}")
print("\nAll purchases together, in evenings")
wanted = collections.Counter()
for row in purchases:
    for item, count in price(row["cost"]).items(): wanted[item] += count * int(row["times"])
for item in sorted(set(wanted) | set(all_got)):
    each = all_got[item] / max(SHOWN)
    says = "NO INCOME" if each <= 0 else f"{wanted[item] / each:.0f}" if wanted[item] else "not needed"
    print(f"  {item:15} {each:8.1f} an evening, {wanted[item]:9.0f} wanted: {says}")
