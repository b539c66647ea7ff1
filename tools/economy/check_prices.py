#!/usr/bin/env python3
"""Checks that no shop, pack or exchange asks for much more than others do, since players find out after they have paid. Takes no
arguments.

It compares full prices, without temporary discounts, of all rows with a currency, a price and goods; what silver and black gold are
worth follows from what they cost. What chance decides, and bundles with goods that nobody sells alone, aren't compared."""
import argparse
import collections
import pathlib
import statistics
import sys

HERE = pathlib.Path(__file__).resolve().parent
DATA = HERE.parents[1] / "data"
sys.path.insert(0, str(HERE.parent))
import sheets  # noqa: E402
from tablegen import read_schema  # noqa: E402

DEARER = 2.5  # how many times as much as elsewhere is too much
LEAST_OF_EXCHANGE = 0.75  # of what players give must come back
LEAST_OF_SALE = 0.2  # what players get back at least when they sell something to the game
# Tables whose goods aren't what the price buys.
OTHERS = {"StdExpend": "the price contains items", "StdBluePrintUpgrade": "the same", "StdVip": "discounts on other prices",
          "StdGlobalShop": "draws", "StdShopLotteryDrop": "draws"}
GOLD, SILVER, TINS, BLACK_GOLD = 2001, 2002, 2021, 2025
PAINT = "5"  # StdItem::item_to_param1

argparse.ArgumentParser(description=__doc__).parse_args()
schema = {table: columns for _, tables in read_schema(HERE.parents[1] / "tables/tables.schema") for table, columns in tables}


def rows(table):
    for path in sorted([*DATA.glob(f"tables/{table}.tsv"), *DATA.glob(f"tables/{table}.*.tsv")]):
        yield from sheets.read(path)


def whole(row, column): return int(row[column]) if row.get(column, "").isdigit() else 0


def listed(cell): return [tuple(map(int, part.split("|"))) for part in cell.split(",")]  # 1001|6,1002|2


def goods(table, row):
    columns = [(name, kind) for name, kind, _ in schema[table]]
    return [(item, whole(row, count) or 1) for (name, kind), (count, _) in zip(columns, columns[1:]) if kind == "i" and (item := whole(row, name))]


# ---- what currencies are worth, in gold
charges = sheets.read(DATA / "server/charge.tsv")
cents = min(whole(row, "Price") / whole(row, "Diamond") for row in charges if whole(row, "Diamond") and not row["activity_tag"])
raised = [(int(row["count"]), int(row["weight"])) for row in sheets.read(DATA / "server/draws.tsv") if row["draws"] == "fundraising"]
silver = sum(count * weight for count, weight in raised) / sum(weight for _, weight in raised) / next(rows("StdGoldExchange")).whole("CostOfGold")
worth = {GOLD: 1, SILVER: 1 / silver,
         BLACK_GOLD: min(whole(row, "Price") / cents / whole(row, "BlackGold") for row in charges if whole(row, "BlackGold"))}
money = {whole(row, "id"): whole(row, "itemid") for row in rows("StdMoney")}

# ---- offers: (place, currency, price, goods)
offers, sales = [], []
paints = {row["item_to_param2"]: whole(row, "id") for row in rows("StdItem")
          if row.get("item_to_param1") == PAINT and not whole(row, "item_to_param3")}
for table, columns in schema.items():
    prices = [(kind_of[0], price[0]) for kind_of, price in zip(columns, columns[1:]) if kind_of[1] == "m"]
    for row in rows(table) if prices and table not in OTHERS else ():
        for number, (currency, price) in enumerate(prices, 1):
            bought = goods(table, row)
            if table == "StdPaint" and row["id"] in paints and not whole(row, f"validtime_{number}"):
                bought = [(paints[row["id"]], 1)]
            if table == "StdItem":
                bought = [(whole(row, "id"), 1)]
            paid = money.get(whole(row, currency))
            if paid and whole(row, price) and bought:
                (sales if (table, currency) == ("StdItem", "currency_type") else offers).append((row.place, paid, whole(row, price), bought))
for row in sheets.read(DATA / "server/gift_bags.tsv"):
    if row["price"]:
        offers.append((row.place, money[whole(row, "currency")], whole(row, "price"), listed(row["items"])))

alone = collections.defaultdict(list)
for place, paid, price, bought in offers:
    if paid in worth and len(bought) == 1:
        alone[bought[0][0]].append((price * worth[paid] / bought[0][1], place))
faults = []
for item, found in sorted(alone.items()):
    (least, cheap), (most, dear) = min(found), max(found)
    if most > least * DEARER:
        faults.append(f"{dear}: item {item} costs as much as {most:.1f} gold, and {least:.1f} in {cheap}")
worth |= {item: statistics.median(price for price, _ in found) for item, found in alone.items() if item not in worth}


def total(items): return sum(worth[item] * count for item, count in items) if all(item in worth for item, _ in items) else None


# ---- bundles, and the shops of other currencies, compared within each
rates = collections.defaultdict(list)
for place, paid, price, bought in offers:
    if (value := total(bought)) and (paid not in worth or len(bought) > 1):
        rates[paid].append((price * worth.get(paid, 1) / value, place))
for paid, found in rates.items():
    usual = 1 if paid in worth else statistics.median(rate for rate, _ in found)
    faults += [f"{place}: costs {rate / usual:.1f} times as much as its goods do elsewhere" for rate, place in found if rate > usual * DEARER]

# ---- what is sold for play money, with a tag that leads to its goods
tagged = {}
for table in schema:
    for row in rows(table):
        for column, kind, _ in schema[table]:
            if kind == "s" and "." in row.get(column, ""):
                tagged.setdefault(row[column], goods(table, row))
tagged |= {row["tag"]: listed(row["items"]) for row in sheets.read(DATA / "server/gift_bags.tsv") if row["tag"]}
for row in charges:
    bought = tagged.get(row["activity_tag"])
    if bought and (value := total(bought)) and whole(row, "Price") > value * cents * DEARER:
        faults.append(f"{row.place}: {row['ItemID']} costs {whole(row, 'Price') / value / cents:.1f} times as much as its goods do for gold")

# ---- exchanges
exchanges = [(row.place, [(whole(row, "TargetItem"), whole(row, "TargetNum"))], [(whole(row, "Item"), whole(row, "NeedNum"))]) for row in rows("StdSynthesis")]
exchanges += [(row.place, listed(row["takes"]), listed(row["gives"])) for row in sheets.read(DATA / "server/activity_lines.tsv") if row["takes"]]
for place, takes, gives in exchanges:
    given, got = total(takes), total(gives)
    if given and got and got < given * LEAST_OF_EXCHANGE:
        faults.append(f"{place}: turns what is worth {given:.0f} gold into {got:.0f}")
for place, paid, price, [(item, _)] in sales:
    if item in worth and price * worth[paid] < worth[item] * LEAST_OF_SALE:
        faults.append(f"{place}: item {item} is worth {worth[item]:.1f} gold, and players sell it for {price * worth[paid]:.1f}")

print("\n".join(faults), end="\n" if faults else "")
sys.exit(bool(faults))
