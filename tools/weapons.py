#!/usr/bin/env python3
"""weapons.py TABLES FOLDER: generates the table rows of all weapons from TABLES/weapons/weapons.tsv.

All weapons of a kind share 15 steps, three ranks of five levels, in thousandths of the new weapon's values (StdFightProp); QUICK ones
have steps of their own. Each weapon's own values are a row of StdFightConvert, in thousands of points, in seconds and metres. Its second
and third version, with three and five stars, are two more rows: each starts one step above the end of the previous version."""
import pathlib, sys

from sheets import read, read_by_key

# The properties of these columns, by kind of weapon. Upgrades increase the damage. But it is counted in whole points,
# and steps would add none to shots with fewer than QUICK: such weapons reload faster instead.
COLUMNS = ("damage", "reload", "speed", "reach", "magazine", "pause", "radius")
PLATES = (7, 8, 9, 10)  # their steps are even: each adds a thousandth of the vehicle's hit points
KINDS = {1: (501, 506, 502, 517, 504, 503), 2: (601, 606, 602, 617, 604, 603), 3: (701, 705, 702, 717, 704, 703),
         4: (801, 806, 802, 820, 804, 803), 5: (901, 906, 902, 918, 904, 903), 6: (1001, 1005, 0, 0, 1004, 1002, 1008),
         12: (1401, 1406, 1402, 1418, 1404, 1403), 13: (1501, 1506, 1502, 1518, 1504, 1503),
         **dict.fromkeys(PLATES, (1100,))}
QUICK = 250
# Kinds of parts that improve all weapons of their vehicle. `improves` lists properties (rules/growth/Improvements.h)
# with their increase, in ten-thousandths, when the last version is fully upgraded. They only have ranks, since a level
# would change too little to be noticed.
AMMUNITION = 11
IMPROVERS = (AMMUNITION, 900, 901)
CROSSHAIRS = {2: 2, 3: 3, 4: 4, 5: 5, 6: 6, 12: 7, 13: 7}  # an ECollimatorType, by kind; 1: the cannon's
RANKS, LEVELS = 3, 5
# factors of a fully upgraded version, and of the step to the next one: three versions add 36 % damage per second
GROWTH, NEXT = 1.0863, 1.03
# By level: the share of a rank's growth that has been reached. Players should notice the first upgrade, and each should add a point
# to the damage of most guns.
REACHED = (0, 0.4, 0.56, 0.71, 0.86)
STARS = (0, 3, 5)  # by version, added to the thousands of the ID: 20001, 23001, 25001
OWN = ("id", "kind", "only", *COLUMNS, "barrels", "improves")
# price groups: silver and steel for a level at rank 1, and for the upgrade to rank 2
MAIN_GUN, OTHER, IMPROVER = 3801, 3802, 3803
PRICES = {MAIN_GUN: ((300, 1), (2000, 5)), OTHER: ((100, 1), (500, 3)), IMPROVER: ((0, 0), (200, 1))}
SILVER, STEEL = 2, 1001
# What players get for dismantling a weapon: a fixed item, by version, and half of what the upgrades of this version
# have cost, or a third of the steel as vehicle parts. The rows contain twice these amounts, because StdEquip halves
# them.
SCRAP, PARTS, MONEY, HALF, WHOLE = 1000, 1002, 2002, 5000, 10000
ITSELF = ((SCRAP, 1), (STEEL, 10), (STEEL, 30))
# Skills: each kind of weapon draws them from the pool with its number. PLACES: the rank and level that unlock each
# skill slot, by version; the next version keeps unlocked slots. Forging: LIBRARIES are the attributes for each kind
# (StdEquipcastPropertyGroup).
SKILLED = (1, 2, 3, 4, 5, 6, 12, 13)
PLACES = (((2, 1),), ((1, 1), (2, 1)), ((1, 1), (1, 1), (2, 1)))
SKILL_COSTS = (3821, 3822, 3823, 3824)  # unlock, reroll, reroll at the same level, upgrade: StdExpend.forging.tsv
LIBRARIES = {1: 1, 13: 1, 2: 2, 12: 2, 3: 3, 4: 3, 5: 3, 6: 4, 11: 5, **dict.fromkeys(PLATES, 6)}
# By version: the number of forging slots, and the row of StdEquipcastSuit. Weapons and parts that aren't aimed have two
# slots and their own rows, by library (SMALL).
FORGED, SMALL = ((0, 0), (2, 2), (4, 1)), {4: 3, 5: 4, 6: 5}
FORGING_COSTS = (3811, 3812, 3813, 3814, 3815)  # unlock, reroll, reroll with the same colour, forge, transfer
# Additional bonus for each rank, by kind of weapon: a property of rules/growth/Improvements.h, in ten-thousandths. The
# next version keeps the bonuses of the previous one (StdUnlockFightprop).
RANK_BONUSES = {1: (4111, 300), 2: (4112, 300), 3: (4112, 300), 4: (4110, 100), 5: (4109, 200), 6: (4113, 200), 12: (4110, 100),
                13: (4110, 100)}
RANK_BONUS, RANK_WORDS = 5000, 3990  # row IDs: RANK_BONUS + 10 * kind + version, and RANK_WORDS in StdFightConvert
NEXT_VERSION = {MAIN_GUN: (3831, 3832, 0), OTHER: (3833, 3834, 0), IMPROVER: (3833, 3834, 0)}


def grown(values, by):
    damage, *rest = values
    return damage * by, *rest


def props(kind, values, style):
    return " ".join(f"{prop}:{value:{style}}" for prop, value in zip(KINDS[kind], values) if prop and value)


def sheet(name, heading, rows, part="weapons"):
    with open(folder / f"{name}.{part}.tsv", "w", encoding="utf-8") as out:
        for row in [heading, *rows]:
            out.write("\t".join(map(str, row)) + "\n")


tables, folder = map(pathlib.Path, sys.argv[1:])
folder.mkdir(parents=True, exist_ok=True)
weapons = list(read_by_key(tables / "weapons/weapons.tsv").values())

last = RANKS * LEVELS - 1


def share(step, kind=0):
    """The share of a version's growth at this step: the last rank ends with its last level, the others with the next rank."""
    if kind in PLATES: return step / last
    rank, level = divmod(step, LEVELS)
    ends = min((rank + 1) * LEVELS, last)
    return (rank * LEVELS + (ends - rank * LEVELS) * REACHED[level] / (REACHED[-1] if ends == last else 1)) / last


steps = [
    (kind * 10000 + (step // LEVELS + 1) * 100 + step % LEVELS + 1, f"Kind {kind}, step {step + 1}",
     props(kind, grown([1000] * len(COLUMNS), GROWTH ** share(step, kind)), ".0f"))
    for kind in KINDS for step in range(last + 1)]


def faster(weapon, version, reload, firing):
    """Rows of StdFightProp for the steps of a quick weapon. Its shots take as long as before, so the reload makes up for them."""
    for step in range(last + 1):
        by = (GROWTH * NEXT) ** version * GROWTH ** share(step)
        left = ((reload + firing) / by - firing) / reload
        yield (f"{weapon['id']}{version}{step // LEVELS + 1:02}{step % LEVELS + 1:02}", f"{weapon['resource']}, by step",
               props(int(weapon["kind"]), (1000, 1000 * left, *[1000] * (len(COLUMNS) - 2)), ".0f"))


def returns(formula, version, itself, price, levels):
    """Rows of StdBreak: for each rank, what a weapon gives at its first level, and what each further level adds."""
    (silver, steel), (rise_silver, rise_steel) = price
    got_silver = got_steel = 0
    for rank in range(1, RANKS + 1):
        item, count = itself
        first = {item: 2 * count}
        first[STEEL] = first.get(STEEL, 0) + got_steel
        yield (formula * 10000 + rank * 100, 1, *sum(first.items(), ()), *(() if len(first) > 1 else ("", "")), MONEY, got_silver,
               2, PARTS if item == STEEL else item, 2 * count // (3 if item == STEEL else 1), PARTS, got_steel // 3, MONEY, got_silver)
        level = (rank * version * silver, rank * version * steel)
        if levels > 1: yield (formula * 10000 + rank * 100 + 1, 1, STEEL, level[1], "", "", MONEY, level[0], 2, PARTS, level[1] // 3, "", "", MONEY, level[0])
        got_silver += (levels - 1) * level[0] + rank * version * rise_silver
        got_steel += (levels - 1) * level[1] + rank * version * rise_steel


def improvement(weapon, version):
    """Rows of StdFightProp for the ranks of one version: each continues where the previous one ended.

    New vehicles have ammunition, so they count with its first rank. What they get later improves them at once."""
    first = int(weapon.whole("kind") != AMMUNITION)
    for rank in range(RANKS):
        words = (word.split(":") for word in weapon["improves"].split())
        done = (version * RANKS + rank + first) / (len(STARS) * RANKS - 1 + first)
        yield (f"{weapon['id']}{version}{rank + 1:02}01", f"{weapon['resource']}, by rank",
               " ".join(f"{word}:{int(most) * done:.0f}" for word, most in words if done))


# Better versions are recommended by kind and vehicle class (StdEquipRecom.tsv). Sold weapons need an item; those that
# players find already have one.
VERSION_ITEMS, EQUIP = 500000, 3
QUALITIES = {3: 4, 5: 5}
found = {row["item_to_param2"]: row["id"] for row in read(tables / "StdItem.weapons.tsv")}
sold = {row["itemID"]: row["id"] for shop in sorted(tables.glob("StdShopCommonItem*.tsv"), reverse=True) for row in read(shop)}
items, groups = [], []
convert, equips, skills, breaks = [(RANK_WORDS, " ".join(f"{word}:1" for word in sorted({word for word, _ in RANK_BONUSES.values()})))], [], [], {}
bonuses = [((RANK_BONUS + kind * 10 + version) * 10000 + rank * 100, word, share * (1 if rank > 1 else version * (RANKS - 1)))
           for kind, (word, share) in RANK_BONUSES.items() for version in range(len(STARS)) for rank in range(1, RANKS + 1)
           if rank > 1 or version]
looks = [column for column in weapons[0] if column not in OWN]
ICON = looks.index("resource") - len(looks)  # index in a StdEquip row, from its end
for weapon in weapons:
    kind = weapon.whole("kind")
    if kind not in KINDS and kind not in IMPROVERS: weapon.fail("kind", f"there is no kind {kind} of weapons")
    if not (tables / f"../vehicles/weapons/{weapon['resource']}.txt").exists():
        weapon.fail("resource", f"there is no data/vehicles/weapons/{weapon['resource']}.txt")
    damage, reload, speed, reach, magazine, pause, radius = (
        (weapon.whole if column in ("damage", "magazine") else weapon.number)(column, 0) for column in COLUMNS)
    new = (damage / 1000, reload, speed, reach, magazine / 1000, pause, radius)
    improves, quick = kind in IMPROVERS, reload > 0 and damage < QUICK
    price = IMPROVER if improves else MAIN_GUN if weapon["only"] else OTHER
    levels = 1 if improves else LEVELS
    for version, stars in enumerate(STARS):
        id = int(weapon["id"]) + stars * 1000
        if improves:
            steps += improvement(weapon, version)
            convert.append((id, " ".join(word.split(":")[0] + ":1" for word in weapon["improves"].split())))
        elif quick:
            steps += faster(weapon, version, reload, pause * max(magazine - 1, 0))
            convert.append((id, props(kind, new, ".6g")))
        else:
            convert.append((id, props(kind, grown(new, (GROWTH * NEXT) ** version), ".6g")))
        formula = price * 10 + version + 1
        equips.append((id, kind, f"{weapon['id']}{version}" if improves or quick else kind, id, stars or 1, CROSSHAIRS.get(kind, 1), RANKS, levels, levels, levels,
                       formula, formula, WHOLE, WHOLE,
                       formula, HALF, HALF, weapon["only"] or 0, weapon["barrels"] or 1,
                       *((RANK_BONUS + kind * 10 + version, RANK_WORDS) if kind in RANK_BONUSES else (0, 0)),
                       0 if weapon["VehicleType1"] else weapon["id"], stars or 1,
                       *(weapon[column] + (f"_{stars}" if column == "resource" and stars else "") for column in looks)))
        if stars:
            item = found.get(str(id), VERSION_ITEMS + id)
            groups.append((item, kind * 10 + int(weapon["VehicleType1"] or 0), sold.get(str(item), 0)))
            if str(id) not in found:
                items.append((item, weapon["name"], weapon["desc"], equips[-1][ICON], QUALITIES[stars], 1, stars, EQUIP, EQUIP, id, 1, 1,
                              weapon["VehicleType1"] or 0, kind, 1))
        breaks[formula] = list(returns(formula, version + 1, ITSELF[version], PRICES[price], levels))
        library = LIBRARIES.get(kind, 0) if stars else 0
        places, suit = (2, SMALL[library]) if library in SMALL else FORGED[version] if library else (0, 0)
        after = int(weapon["id"]) + STARS[version + 1] * 1000 if version + 1 < len(STARS) else 0
        pools = [(kind, *opens, *SKILL_COSTS) for opens in PLACES[version]] if kind in SKILLED else []
        skills.append((id, places, 1, library, suit, *FORGING_COSTS, after, NEXT_VERSION[price][version], FORGING_COSTS[-1],
                       *sum(pools, ()), *[0] * (7 * (3 - len(pools)))))
sheet("StdFightProp", ("stdfightpropid", "name", "props"), steps)
sheet("StdFightConvert", ("id", "props"), convert)
sheet("StdEquip", ("equip_id", "Type", "fightpropid", "fightconvertid", "equip_star", "Star_type", "rank_max", "max_level1",
                   "max_level2", "max_level3", "rankup_expend_logic_id", "levelup_expend_logic_id", "expend_money_ratio",
                   "expend_stuff_ratio", "break_equip_recipe", "breakreturn_material", "breakreturn_money", "extra_vehicleid_1",
                   "tube_count", "rank_unlockfightpropid1", "rank_unlockfightconvertid1", "family",
                   "vehicle_rank", *looks), equips)
sheet("StdUnlockFightprop", ("stdunlockfightprop", "propid1", "param13"), bonuses)
sheet("StdEquipSkill", ("ID", "SlotQuantity", "StdEquipcastWeight", "StdEquipcastPropertyGroup", "StdEquipcastSuit",
                        "StdEquipcastUnlockFormula", "StdEquipcastSoltFormula", "StdEquipcastSoltProFormula", "StdEquipcastForgeFormula",
                        "StdEquipcastTransferFormula", "Liftequip", "Remouldformula", "SkillTransfer",
                        *(f"{column}{place}" for place in (1, 2, 3) for column in
                          ("Skillpool", "unlockrank", "unlocklv", "Skillunlock", "Skillrandom", "protectSkillrandom", "Skilllv"))), skills)
sheet("StdItem", ("id", "item_name", "item_desc", "item_icon", "item_quality", "item_rarity", "item_star", "item_type",
                  "item_to_param1", "item_to_param2", "item_to_param3", "item_to_param4", "warship_type", "weapon_type",
                  "stack_limit"), items, part="versions")
sheet("StdEquipGroup", ("protoID", "GroupID", "ShopCommonID"), groups)
sheet("StdBreak", ("id", "breakplan_1", "itemid1_1", "num1_1", "itemid1_2", "num1_2", "itemid1_3", "num1_3",
                   "breakplan_2", "itemid2_1", "num2_1", "itemid2_2", "num2_2", "itemid2_3", "num2_3"), sum(breaks.values(), []))
sheet("StdExpend", ("stdvehicleexpend", "name", "moneytype", "moneynum", "item1", "itemnum1"), [
    ((price * 10 + version) * 10000 + rank * 100 + step, "Weapons, a level" if step else "Weapons, a rank",
     SILVER, silver * rank * version, STEEL, steel * rank * version)
    for price, (level, rise) in PRICES.items() for version in range(1, len(STARS) + 1) for rank in range(1, RANKS + 1)
    for step, (silver, steel) in ((1, level), (0, rise)) if (step or rank < RANKS) and steel])
