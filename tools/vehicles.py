#!/usr/bin/env python3
"""vehicles.py TABLES FOLDER: generates the table rows of all vehicles in TABLES/vehicles/vehicles.tsv, which has one line for each.
Columns that a line leaves empty are those of the vehicle in StdVehicle.tsv that it is `like`."""
import pathlib, sys

from sheets import read, read_by_key

tables, folder = map(pathlib.Path, sys.argv[1:])
folder.mkdir(parents=True, exist_ok=True)


def write(name, rows):
    columns = list(dict.fromkeys(column for row in rows for column in row))
    with open(folder / f"{name}.vehicles.tsv", "w", encoding="utf-8") as out:
        for row in [dict(zip(columns, columns)), *rows]:
            out.write("\t".join(str(row.get(column, "")) for column in columns) + "\n")


# How players get a vehicle: StdVehicle.have_type and function_id, and the column of StdResearchTree.
WAYS = {"rank": (2, "", "rank"), "gold": (3, 10, "gold"), "factory": (4, 29, "special"), "promoted": (4, "", "special"),
        "recast": (5, 91, "recast"), "reformed": (5, 91, "reform"), "lent": (6, "", "")}
# Additional rewards for the first battles with it (StdVehicleReward).
REWARDS = {"gold": (1, 2), "factory": (3,), "promoted": (4,), "recast": (5,), "reformed": (6,)}
TREE = {1: "razi", 2: "copter", 3: "armored", 8: "rocket"}
# Price groups, by the rank at which players usually get the vehicle: last rank, group (StdExpend), and the silver that
# replaces a duplicate, a third of the research costs.
GROUPS = ((4, 3501, 3000), (8, 3502, 6000), (16, 3503, 12000), (99, 3504, 30000))
GOLD, SILVER = 2001, 2002
GOLD_AGAIN = 3  # a duplicate of a vehicle that costs gold brings this part of its price
ABILITY_PRICES = 3520  # prices of ability levels

# By kind of weapon: the slot's name, the skill that fires it, and how its crosshair behaves (AIM). ELEVATION: how far
# weapons can be lowered and raised, in degrees, by type of vehicle.
AIM = ("collimation_cam_kickoff_factor", "collimation_scale_min", "collimation_move_scale_max", "collimation_rotate_scale_max",
       "collimation_fire_scale_max", "collimation_scale_factor", "collimation_precision")
STEADY, STEEP = (0.5, 0.3, 1.4, 1.1, 1.8, 0.8, 1), (0.5, 3, 14, 9, 11, 0.8, 1)
KINDS = {1: ("MainGun", 1002, STEADY), 2: ("Autocannon", 1004, (0.5, 0.3, 1.3, 1.1, 1.4, 1, 1)),
         3: ("MachineGun", 1003, (0.5, 0.4, 1.2, 1.0, 1.3, 1.2, 1)), 4: ("Missile", 1005, (0.5, 0.3, 1.3, 1.1, 1.4, 1, 1)),
         5: ("Pods", 1009, STEADY), 6: ("Mines", 1010, (0.5, 0, 0, 0, 0, 1.2, 1)), 12: ("MainGun", 1007, STEEP),
         13: ("MainGun", 1006, STEEP)}
ELEVATION = {1: (-7, 20), 2: (-45, 15), 3: (-8, 35), 8: (-3, 75)}
HELICOPTER, PODS = 2, 5
PODS_TURN = 45  # degrees to each side: those of helicopters hang below their wings
MAGAZINE_GUN = 1011  # the skill of guns with a magazine
TUBES = "1008"  # the skill of artillery that fires rockets; the others of kind 12 are mortars
ARTILLERY, LAUNCHER, HOWITZER = 8, 8, 9  # a StdVehicle::type and its two Vehicletypes; mortars count as howitzers
DUSTY = (1, 12, 13)
# Finishes: the reflection map, and vehicle_pbr_param1 to 5.
FINISHES = {"matt": ("", 0.1, 0.8, 0.4, 0.45, 0), "gloss": ("", 0.4, 1, 1.6, 1.3, 0.2),
            "polished": ("CB_Parade", 0.55, 1.1, 2.5, 1.7, 0.6)}
PLATES = {7: "Front", 8: "Left", 9: "Right", 10: "Back"}
# by slot: name, and the rank that unlocks it
ADVANCE = {16: ("Bracing", 3), 17: ("Gearbox", 4), 18: ("Optics", 5), 19: ("Loader", 5)}
INSTRUMENTS = {12: (900, 2), 13: (901, 4)}  # fire control and track sensor: kind and rank
AMMUNITION, SHELLS, ROUNDS, ROCKETS = 11, 20201, 20202, 20203


def loan(text):
    """The item columns of a vehicle that is lent for "24h" or for "10" battles. If the text is empty, it is permanent."""
    if text.endswith("h"): return {"item_to_param3": 3600 * int(text[:-1])}
    return {"item_to_param3": 1, "item_to_param4": text}


def fires_rockets(weapons): return any(TUBES in skill for _, _, *skill in weapons)


def slots(vehicle, type):
    weapons = vehicle.groups("weapons", "node:weapon[:skill]")
    for number, (node, weapon, *skill) in enumerate(weapons, 1):
        gun = vehicle.choice("weapons", guns, "the weapons in weapons.tsv", weapon)
        kind = int(gun["kind"])
        name, fires, aim = KINDS[kind]
        if kind == 1 and gun["magazine"]: fires = MAGAZINE_GUN
        low, high = ELEVATION[type]
        turns = PODS_TURN if (type, kind) == (HELICOPTER, PODS) else 180
        yield {"id": f"{vehicle['id']}{number:02}", "vehicle_id": vehicle["id"],
               "Slotname": f"ID_Slot_{name}",
               "SlotDesc": f"ID_SlotDesc_{'MainGun' if number == 1 else name}", "equip_slot": node, "scale": 1,
               "equip_weapontype": kind, "unlock_rank": 1, "init_weapon_id": weapon, "init_weapon_rank": 1, "init_weapon_level": 1,
               "fire_skill1": skill[0] if skill else fires, "is_auto_reload": int(kind in (3, 6)), "fire_min_angle": -turns,
               "fire_max_angle": turns, "fire_yaw_min_angle": low, "fire_yaw_max_angle": high, **dict(zip(AIM, aim)),
               "fire_ground_particle": "fire_dust" if kind in DUSTY and type != 2 else "",
               "cam_kickoff_fire_particle": "muzzle_scope" if kind != 6 else ""}
    for kind, side in PLATES.items() if vehicle["plates"] else ():
        yield {"id": f"{vehicle['id']}{kind:02}", "vehicle_id": vehicle["id"], "Slotname": f"ID_Slot_Armor{side}",
               "SlotDesc": "ID_SlotDesc_Armor", "equip_slot": "vehicle_body", "scale": 1, "equip_weapontype": kind, "unlock_rank": 1,
               "init_weapon_id": 21000 + kind, "init_weapon_rank": 1, "init_weapon_level": 1}
    for number, (name, rank) in ADVANCE.items():
        yield {"id": f"{vehicle['id']}{number}", "vehicle_id": vehicle["id"], "Slotname": f"ID_Advance_{name}",
               "equip_weapontype": 985 + number, "unlock_rank": rank}
    for number, (kind, rank) in INSTRUMENTS.items():
        yield {"id": f"{vehicle['id']}{number}", "vehicle_id": vehicle["id"], "Slotname": f"ID_Equip_{20000 + kind}",
               "SlotDesc": f"ID_EquipDesc_{20000 + kind}", "equip_weapontype": kind, "unlock_rank": rank,
               "init_weapon_id": 20000 + kind, "init_weapon_rank": 1, "init_weapon_level": 1}
    kinds = {int(guns[weapon]["kind"]) for _, weapon, *_ in weapons}
    yield {"id": f"{vehicle['id']}{AMMUNITION}", "vehicle_id": vehicle["id"], "Slotname": "ID_Ammunition",
           "SlotDesc": "ID_SlotDesc_Ammunition", "scale": 1, "equip_weapontype": AMMUNITION, "unlock_rank": 1,
           "init_weapon_id": ROCKETS if kinds & {4, 5} or fires_rockets(weapons) else SHELLS if kinds & {1, 12, 13} else ROUNDS,
           "init_weapon_rank": 1, "init_weapon_level": 1}


guns = read_by_key(tables / "weapons/weapons.tsv")
others = read_by_key(tables / "StdVehicle.tsv")
# Abilities that a weapon fires: the salvo needs pods (5); others load the next shot of a kind of weapon.
fired = {"7012": "5", **{id: row["actionid1_par2"] for id, row in read_by_key(tables / "StdScience.tsv").items() if row["actionid1"] == "4"}}
parts = read(tables / "StdFightparts.tsv")
sheets = {name: [] for name in ("StdVehicle", "StdFightProp", "StdFightparts", "StdVehiclePropScore", "StdPartsPropScore",
                                "StdEquipSlot", "StdVehicleArm", "StdVehicleSkill", "StdResearchTree", "StdItem")}
for place, (id, vehicle) in enumerate(read_by_key(tables / "vehicles/vehicles.tsv").items(), 1):
    model, like = vehicle["model"], vehicle.choice("like", others, "the vehicles in StdVehicle.tsv")
    rank = vehicle.whole("rank")
    if not (tables / f"../vehicles/{model}.txt").exists(): vehicle.fail("model", f"there is no data/vehicles/{model}.txt")
    type = int(like["type"])
    have, function, column = vehicle.choice("way", WAYS, "the ways to get a vehicle")
    group, again = next((group, again) for last, group, again in GROUPS if rank <= last)
    instead = (GOLD, vehicle.whole("gold") // GOLD_AGAIN) if vehicle["gold"] else (SILVER, again)
    speed, back, turning, turret, view, armour = (
        vehicle.number(name) for name in ("speed", "back", "turning", "turret", "view", "armour"))
    points = vehicle.whole("points")
    own = {"id": id, "name": f"ID_Vehicle_{id}", "Vehicle_describe": f"ID_VehicleDesc_{id}", "res_id": model, "item_icon": model,
           "hp_icon": model, "have_type": have, "can_break": int(column == "rank"), "function_id": function, "unlock_level": rank, "gold_price": vehicle["gold"],
           "Vehicletgroup": vehicle["of"] if column else "", "max_hp": points, "move_speed": f"{speed:g}", "move_back_speed": f"{back:g}",
           "rotate_speed": f"{turning:g}", "fire_rotate_speed": f"{turret:g}", "view_distance": f"{view:g}", "fight_prop_id": id,
           "fight_convert_id": 110024 if column else vehicle["of"], "warVehicle_expend_logic_id": group, "VehicleTransformID": instead[0], "VehicleTransformNub": instead[1],
           # suit 1 only fits the Bulwark
           "PaintVehicle": "", "initialpaint_pbr": vehicle["paint"], "recommend_suit": 2 + place % 3,
           **{f"RewardID{i}": reward for i, reward in enumerate(REWARDS.get(vehicle["way"], ()), 1)}}
    if vehicle["finish"]:
        own["vehicle_cubemap"], *values = vehicle.choice("finish", FINISHES, "the finishes")
        own |= {f"vehicle_pbr_param{i}": value for i, value in enumerate(values, 1)}
    if type == ARTILLERY:
        rockets = fires_rockets(vehicle.groups("weapons", "node:weapon[:skill]"))
        own["Vehicletype"] = LAUNCHER if rockets else HOWITZER
    if vehicle["nation"]: own["State"] = vehicle["nation"]
    if vehicle["lent"].isdigit(): own["limit_times"] = vehicle["lent"]
    sheets["StdVehicle"].append({**like, **own, **{name: vehicle[name] for name in ("cam_distance", "cam_height_offset",
                                                                                 "depot_cam_distance") if vehicle[name]}})
    # Each rank adds 6 % hit points and 5 % armour, which is thinner on the sides and the rear.
    sheets["StdFightProp"].append({"stdfightpropid": f"{id}9901..{id}9905", "name": f"{model}, by rank", "props": " ".join(
        [f"1:{points}+{points * 0.06:g}",
         *(f"{property}:{armour * share:.0f}+{armour * share * 0.05:g}" for property, share in ((3, 100), (4, 65), (5, 43))),
         *(f"{property}:{value * 1000:.0f}" for property, value in ((6, speed), (206, back), (8, turning), (182, turret), (10, view)))])})
    for part in parts:
        if part["vehicle_id"] != like["id"]: continue
        key = f"{id}{part['type']}"
        sheets["StdFightparts"].append({**part, "id": key, "vehicle_id": id, "base_part_expend_logic_id": group})
        sheets["StdPartsPropScore"].append({"partsid": key, **{f"score_rank{i}": 3.5 + 1.5 * i for i in range(1, 6)}})
    sheets["StdVehiclePropScore"].append({"vehicleid": id, **{f"score_rank{i}": 36 + rank // 2 + 4 * i for i in range(1, 6)}})
    sheets["StdEquipSlot"] += slots(vehicle, type)
    for kind, side in PLATES.items() if vehicle["plates"] else ():
        for version, (first, suffix) in enumerate(((21000, ""), (24000, "_3"), (26000, "_5"))):
            sheets["StdVehicleArm"].append({"id": 100 * place + 20 * version + kind, "Armid": first + kind, "vehiclemodel": model,
                                            "Armmodel": f"plate_{side.lower()}", "FBXname": vehicle["plates"] + suffix})
    abilities = vehicle.groups("abilities", "ability:rank")
    kinds = {guns[gun]["kind"] for _, gun, *_ in vehicle.groups("weapons", "node:weapon[:skill]")}
    for skill, _ in abilities:
        if skill in fired and fired[skill] not in kinds:
            vehicle.fail("abilities", f"{skill} needs a weapon of kind {fired[skill]}")
    sheets["StdVehicleSkill"].append({"ID": id, "Vehicletype": {"recast": 1, "reformed": 2}.get(vehicle["way"], ""), **{
        name: cell for i, (skill, opens) in enumerate(abilities, 1)
        for name, cell in ((f"Skill{i}", skill), (f"Skillstage{i}", opens), (f"SkillLv{i}", ABILITY_PRICES))}})
    if column: sheets["StdResearchTree"].append({"id": 100 + place, f"{column}_{TREE[type]}": id})
    sheets["StdItem"].append({"id": 4000 + int(id) % 1000, "item_name": f"ID_Vehicle_{id}", "item_desc": f"ID_VehicleDesc_{id}",
                              "item_icon": model, "item_quality": 5, "item_rarity": 4, "item_type": 3, "item_to_param1": 2,
                              "item_to_param2": id, "warship_type": type, "stack_limit": 1, **loan(vehicle["lent"])})
for name, rows in sheets.items(): write(name, rows)
