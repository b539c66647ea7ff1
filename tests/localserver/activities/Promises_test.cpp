// What players are promised must be what they get: texts, and pictures of items, in the tables of shops, draws, events,
// tasks and rankings and in the files of data/server, compared with the goods that those who buy, win or claim it get.
// The test finds these places by itself. A new one needs a line in `Given`, or in `kNoPrizes`.
#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/CapsuleRules.h"
#include "rules/economy/ItemKind.h"
#include "rules/economy/Prices.h"
#include "rules/garage/PaintRules.h"
#include "tables/helpers.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/Items.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace promises_test {

using localserver::DataRow;

// The common form of a row of the game's tables and a line of data/server, so that the same
// functions can look things up in both. `key` is the row's id, and is empty for lines of
// data/server.
struct Row {
  DataRow cells;
  std::string key;
  Items goods;  // items with a number beside them, and lists such as "2002|5000,1001|10"
};
using Sheets = std::map<std::string, std::vector<Row>, std::less<>>;  // "StdCarnival", "cards.tsv"

std::string Small(std::string_view text) {
  std::string small(text);
  // `tolower` takes the value of an unsigned char. A negative char, as in the bytes of UTF-8,
  // would be undefined.
  std::ranges::transform(small, small.begin(), [](unsigned char c) { return char(std::tolower(c)); });
  return small;
}

// The texts in English.
const std::map<std::string, std::string, std::less<>>& Texts() {
  // Read once, at the first call. The paths are relative, so the test has to run in the directory
  // that holds `data` and `tables`.
  static const auto texts = [] {
    std::map<std::string, std::string, std::less<>> all;
    for (const auto& file : std::filesystem::directory_iterator("data/texts")) {
      if (file.path().extension() != ".tsv") continue;
      std::ifstream sheet(file.path());
      for (std::string line; std::getline(sheet, line);) {
        // The id stands before the first tab and the text before the second: "ID_A", tab, "Gold",
        // tab, "x" gives "Gold". Without a second tab the length is larger than what is left, and
        // the text goes on to the end of the line.
        const std::size_t tab = line.find('\t');
        if (tab != line.npos && !line.starts_with('#'))
          all[line.substr(0, tab)] = line.substr(tab + 1, line.find('\t', tab + 1) - tab - 1);
      }
    }
    return all;
  }();
  return texts;
}

// ---- the data

bool IsItem(std::int64_t number) { return number >= 1000 && GetMetaData<StdItem>(number); }

// Whether the column behind an item says how many of it there are.
bool Counts(const Column& column) {
  const std::string name = Small(column.name);
  return column.kind == ColumnKind::Int && (name.find("num") != name.npos || name.find("count") != name.npos);
}

// Walks through the columns by their description, so a new table needs no code here. Columns that
// are neither text nor a whole number are left out.
Row RowOf(const MetaDataBase& from) {
  Row row{.cells = {}, .key = std::to_string(from.GetProtoID()), .goods = {}};
  const std::span<const Column> columns = from.Class().columns;
  for (std::size_t i = 0; i < columns.size(); ++i) {
    const std::string name(columns[i].name);
    if (columns[i].kind == ColumnKind::Text) row.cells[name] = from.Member<std::string>(columns[i]);
    if (columns[i].kind != ColumnKind::Int) continue;
    const std::int32_t number = from.Member<std::int32_t>(columns[i]);
    // 0 becomes an empty cell, as it would be in a file. `From` takes an empty value for "names
    // nothing", and a real "0" would look for a row.
    row.cells[name] = number ? std::to_string(number) : "";
    // An item counts as goods when the column right behind it says how many. The first column is
    // left out, because it is the row's own id, which may happen to be an item's number too.
    if (i && i + 1 < columns.size() && Counts(columns[i + 1]) && IsItem(number))
      row.goods.push_back({number, from.Member<std::int32_t>(columns[i + 1])});
  }
  return row;
}

// The tables of what players can buy, win or claim, and the files of data/server.
Sheets ReadSheets() {
  const std::set<std::string, std::less<>> groups = {"[shop]", "[lottery]", "[activity]", "[task]", "[ranking]"};
  Sheets sheets;
  std::ifstream schema("tables/tables.schema");
  bool wanted = false;
  for (std::string line; std::getline(schema, line);) {
    // A heading in brackets opens or closes the wanted part of the schema. Within it, a line that
    // starts with a capital names a table, up to the first space. Other lines, such as those of
    // columns, are passed over.
    if (line.starts_with('[')) wanted = groups.contains(line);
    if (!wanted || line.empty() || !std::isupper(static_cast<unsigned char>(line[0]))) continue;
    const std::string name = line.substr(0, line.find(' '));
    for (const RowPointer& row : TableSet::Game()->GetMetaDataMap(*FindRowClass(name)))
      sheets[name].push_back(RowOf(*row));
  }
  for (const auto& file : std::filesystem::directory_iterator("data/server")) {
    if (file.path().extension() != ".tsv") continue;
    for (DataRow& cells : localserver::ReadRows(file.path())) {
      // Lists are taken from whatever column has a "|" in it, so a new column needs nothing here.
      // `takes` is left out, so that what stands there isn't counted among the goods.
      Row row{.cells = std::move(cells), .key = {}, .goods = {}};
      for (const auto& [column, cell] : row.cells)
        if (column != "takes" && cell.find('|') != cell.npos)
          std::ranges::copy(ReadItems(cell), std::back_inserter(row.goods));
      // Other lists with a "|" were read as goods as well. What remains are the pairs whose first
      // number is an item.
      std::erase_if(row.goods, [](const ItemCount& one) { return !IsItem(one.id); });
      // Money stands in columns of its own. As items it can be compared with a text that names
      // gold, like any other goods. An empty or unreadable cell gives none.
      for (const auto& [column, money] : {std::pair("Diamond", PROTO_ITEMPACK::CurrencyType_Gold),
                                          {"BlackGold", PROTO_ITEMPACK::CurrencyType_BlackGold}})
        if (const auto count = ReadNumber<std::int64_t>(row.cells.Text(column)).value_or(0))
          row.goods.push_back({MoneyItem(money), count});
      sheets[file.path().filename()].push_back(std::move(row));
    }
  }
  return sheets;
}

const Sheets& Data() {
  // Read at the first call, which needs the game's tables, so `UseTables` has to run before it.
  // Later calls share the result, and references into it stay valid.
  static const Sheets sheets = ReadSheets();
  return sheets;
}

// ---- what the rows of each place give

using Gives = std::function<Items(const Row&)>;

Items Own(const Row& row) { return row.goods; }

// The goods of all rows of `sheet` whose `column` names this row, or the value of its column `own`.
Gives From(const char* sheet, const char* column, const char* own = nullptr) {
  // Everything is captured by value, since the function lives on in the map of `Given`. The names
  // must be literals or live as long, because just their pointers are kept. A sheet that doesn't
  // exist makes `at` throw, so a renamed one can't silently give nothing.
  return [=](const Row& row) {
    Items goods;
    const std::string wanted = own ? row.cells.Text(own) : row.key;
    if (wanted.empty()) return goods;
    for (const Row& other : Data().at(sheet)) {
      bool named = false;
      const std::string cell = other.cells.Text(column);
      // Compares whole parts of the list: 12 is found in "3|12" and not in "3|112".
      ForEachPart(cell, "|", [&](std::string_view one) { named |= one == wanted; });
      if (named) std::ranges::copy(other.goods, std::back_inserter(goods));
    }
    return goods;
  };
}

// Asks each part about the same row and joins the answers, so a part that knows nothing about the
// row simply adds nothing.
template <class... More> Gives All(More... parts) {
  return [=](const Row& row) {
    Items goods;
    for (const Items& some : {parts(row)...}) std::ranges::copy(some, std::back_inserter(goods));
    return goods;
  };
}

// Everything that a draw of data/server/draws.tsv can bring.
Items Drawn(const std::string& draw) {
  // A draw's line lists items without numbers, so each counts as one. A cell that can't be read
  // becomes item 0, which `Gets` passes over.
  Items goods;
  for (const Row& line : Data().at("draws.tsv")) {
    bool is = false;
    ForEachPart(line.cells.Text("draws"), "|", [&](std::string_view one) { is |= one == draw; });
    if (!is) continue;
    ForEachPart(line.cells.Text("items"), "|",
                [&](std::string_view item) { goods.push_back({ReadNumber<std::int64_t>(item).value_or(0), 1}); });
  }
  return goods;
}

// The row names up to seven wishes in `drop_id1` to `drop_id7`, and each leads to a row with the
// item itself. An empty cell fits no wish, because the keys are numbers.
Items Wished(const Row& wishes) {
  Items goods;
  for (const Row& wish : Data().at("StdShopLotteryWishExtract"))
    for (int i = 1; i < 8; ++i)
      if (wishes.cells.Text(Format("drop_id{0}", i)) == wish.key)
        goods.push_back({ReadNumber<std::int64_t>(wish.cells.Text("dropitem_id1")).value_or(0), 1});
  return goods;
}

// What the draws bring that show this preview, and what players can wish for there.
Items Previewed(const Row& item) {
  Items goods;
  // A group is shown in two ways. A shop's boxes name it directly, and their draw is called
  // "boxes" with the shop row's number. A lottery names a preview instead, which shows up to two
  // groups, and its wishes are added to what it draws.
  const std::string group = item.cells.Text("previewID");
  for (const Row& boxes : Data().at("StdGlobalShop"))
    if (boxes.cells.Text("GroupId") == group)
      std::ranges::copy(Drawn(Format("boxes{0}", boxes.key)), std::back_inserter(goods));
  for (const Row& preview : Data().at("StdPreview"))
    for (const Row& draw : Data().at("StdShopLotteryDrop")) {
      const bool shows = preview.cells.Text("itemgroup1") == group || preview.cells.Text("itemgroup2") == group;
      if (!shows || draw.cells.Text("preview") != preview.key) continue;
      std::ranges::copy(Drawn(draw.key), std::back_inserter(goods));
      for (const Row& wishes : Data().at("StdShopLotteryWish"))
        if (wishes.key == draw.cells.Text("wish_id")) std::ranges::copy(Wished(wishes), std::back_inserter(goods));
    }
  return goods;
}

// "For seven stars" is the reward of that level.
Items ForStars(const Row& advert) {
  // The text decides which levels count. With "seven stars" in it, the seventh word fits
  // `Starlevel` 7 and the other awards stay out. A text without " stars" stands for the awards of
  // all seven levels of this machine.
  const std::string text = Texts().at(advert.cells.Text("resource"));
  constexpr std::string_view kNumbers[] = {"one", "two", "three", "four", "five", "six", "seven"};
  Items goods;
  for (const Row& award : Data().at("StdCapsuletoysAward"))
    for (std::size_t i = 0; i < std::size(kNumbers); ++i)
      if (award.cells.Text("StdCapsuletoysid") == advert.cells.Text("StdCapsuletoysid") &&
          award.cells.Text("Starlevel") == std::to_string(i + 1) &&
          (text.find(" stars") == text.npos || text.find(Format("{0} stars", kNumbers[i])) != text.npos))
        std::ranges::copy(award.goods, std::back_inserter(goods));
  return goods;
}

// The lines of its page. Some events have none: battles bring pennants, guilds collect steel, and the depot gives fuel.
Items OfEvent(const Row& event) {
  Items goods = From("activity_lines.tsv", "activity", "name")(event);
  // One of each is enough for a text that names no number, since `Gets` then accepts any count.
  constexpr std::pair<std::string_view, std::int64_t> kOthers[] = {
      {"campwar", 2129}, {"collection", kSteel}, {"fuel", 2003}};
  for (const auto& [name, item] : kOthers)
    if (event.cells.Text("name") == name) goods.push_back({item, 1});
  return goods;
}

// A notice names the code that brings it.
Items OfCodes(const Row& notice) {
  // The cell holds the id of a text or the text itself. If no text has that id, the code is looked
  // for in the cell.
  const std::string id = notice.cells.Text("content");
  const auto text = Texts().find(id);
  Items goods;
  for (const Row& code : Data().at("codes.tsv"))
    if ((text == Texts().end() ? id : text->second).find(code.cells.Text("code")) != std::string::npos)
      std::ranges::copy(code.goods, std::back_inserter(goods));
  return goods;
}

// The cards of a page of the welfare screen: the one with its text, or else both month cards.
Items OfWelfare(const Row& page) {
  // The match by text has to come first: whether it found a card decides if the month cards are
  // added. The sets to choose from are added for each page.
  Items goods = From("cards.tsv", "text", "content1")(page);
  const bool isOne = !goods.empty();
  for (const Row& card : Data().at("cards.tsv"))
    if (!isOne && card.cells.Text("days") == "30") std::ranges::copy(card.goods, std::back_inserter(goods));
  for (const Row& set : Data().at("Stdmultiselect")) std::ranges::copy(set.goods, std::back_inserter(goods));
  return goods;
}

const std::map<std::string, Gives, std::less<>>& Given() {
  // A card gives its own goods and also the sets that it names, which stand in a table of their
  // own. Each set counts in full, whichever part of it a player chooses.
  static const Gives kCard = All(Own, [](const Row& card) {
    Items goods;
    ForEachPart(card.cells.Text("sets"), "|", [&](std::string_view set) {
      for (const Row& row : Data().at("Stdmultiselect"))
        if (row.key == set) std::ranges::copy(row.goods, std::back_inserter(goods));
    });
    return goods;
  });
  // A product is known by its tag, and several tables can say what it brings. All of them are
  // asked, as the line of the charge doesn't tell which one it is.
  static const Gives kPaid =
      All(Own, From("StdDailyGift", "Product", "activity_tag"), From("StdGift", "Recharge", "activity_tag"),
          From("gift_bags.tsv", "tag", "activity_tag"), From("StdVehicleActiveGiftList", "Product", "activity_tag"),
          From("StdShopRecommendItem", "Recharge", "activity_tag"), [](const Row& row) {
            // These packs hold a bare number of tickets and no item, so the item is put in here.
            Items tickets;
            for (const Row& pack : Data().at("StdCapsuletoysTopup"))
              if (pack.cells.Text("Product") == row.cells.Text("activity_tag"))
                tickets.push_back(
                    {CapsuleRules::TicketItem(), ReadNumber<std::int64_t>(pack.cells.Text("Num")).value_or(0)});
            return tickets;
          });
  static const Gives kBoxes = [](const Row& row) { return Drawn(Format("boxes{0}", row.key)); };
  // The keys are a sheet and a column. `GivenAt` hands out pointers into this map, which is why it
  // is static and never changes.
  static const std::map<std::string, Gives, std::less<>> given = {
      // events: a day's prize is given by one of its tasks
      {"StdCarnival.ItemID", From("StdCarnivalTask", "Carnival")},
      {"StdCarnival.bubblesDes", From("StdCarnivalTask", "Carnival")},
      {"StdCapsuletoysAdvertising.resource", ForStars},
      {"StdCapsuletoysAdvertising.SkipID", ForStars},
      {"StdMedalExchangepreview.item",
       [](const Row&) {
         // The goods are the same for each row of the preview, so a made-up row with a fixed key
         // takes the place of the one that was asked about.
         return From("activity_lines.tsv", "activity")({.cells = {}, .key = "medalgoods", .goods = {}});
       }},
      {"activities.tsv.text", OfEvent},
      {"notices.tsv.content", OfCodes},
      // what is paid for
      {"charge.tsv.ItemName", kPaid},
      {"charge.tsv.Page", kPaid},
      {"cards.tsv.text", kCard},
      {"cards.tsv.owners_text", kCard},
      {"StdWelfare.content1", OfWelfare},
      {"StdSubscriptionPrivilege.describe", From("StdSubscription", "ID", "SubscriptionID")},
      {"StdVip.describe1", Own},
      {"StdFlashgift.describe1", From("gift_bags.tsv", "id")},
      {"StdFlashgift.describe2", From("gift_bags.tsv", "id")},
      {"StdGrowthFund.Title", From("StdFundtask", "fund")},
      {"StdGrowthFund.describe", From("StdFundtask", "fund")},
      {"StdShopRecommendGroup.name", From("StdShopRecommendItem", "CommodityId")},
      {"StdShopRecommendItem.name", Own},
      // draws
      {"StdGlobalShop.tap_name", kBoxes},
      {"StdGlobalShop.tap_desc", kBoxes},
      {"StdGlobalShop.vehicle_id", kBoxes},
      {"StdPreviewItem.itemID", Previewed},
      {"StdShopLotteryWish.dropname_id", Wished},
  };
  return given;
}

// Places that name goods without promising them, by their sheet or column.
constexpr const char* kNoPrizes[] = {
    // names of currencies, shops, modes and grades, and stories
    "StdCurrencyType", "StdMoney", "StdShopCommon", "StdShopRank", "StdShopSort", "StdShopCommonItem.labelNumber",
    "StdShopRecommendGroup.ShopSortLabelNumber", "StdRank", "StdSports", "StdTeamSports", "StdRichmanCell",
    "StdClimbingTower", "StdTaskNewYear.Title", "StdMedalExchangepreview.name", "notices.tsv.name", "notices.tsv.title",
    // what players pay with, or have to do
    "StdRichmanTask.Tasktips", "StdTaskAch.taskName", "StdTaskBattlePass.taskName", "StdTaskDaily.taskName",
    "StdShopLotteryDrop", "StdSnatchTreasureActivity.CurrencyItemId",
    // the goods themselves
    "StdShopLotteryWishExtract", "StdSnatchTreasurecurrency.Purchaseprops"};

// ---- what they promise

struct Named {
  // As it stands in the text, for the message of a failed check. Whether an item is meant is
  // decided by `fits`.
  std::string words;
  std::function<bool(const StdItem&)> fits;
  std::int64_t count = 0;  // 0: any
};

// The goods that a text names. "More silver" is a bonus of battles, and "your coupons" and what things cost are no
// prize either.
std::vector<Named> GoodsIn(std::string text) {
  using namespace PROTO_ITEMPACK;
  // Several items can have the same name, and any of them keeps the promise, so each name leads to
  // a set of ids.
  static const auto names = [] {
    std::map<std::string, std::set<std::int32_t>, std::less<>> all;
    for (const StdItem& item : GetMetaDataMap<StdItem>())
      if (const auto name = Texts().find(item.item_name); name != Texts().end()) all[name->second].insert(item.id);
    std::vector<std::pair<std::string, std::set<std::int32_t>>> longestFirst(all.begin(), all.end());
    // Longer names are looked for first, so that a name which contains another one isn't taken for
    // the shorter. The sort is stable and keeps names of equal length in the order of the map.
    std::ranges::stable_sort(longestFirst, std::ranges::greater(), [](const auto& one) { return one.first.size(); });
    return longestFirst;
  }();
  std::vector<Named> found;
  // Adds each place where the words stand in the text. With `exact` capitals have to agree, for
  // names that are also common words.
  const auto find = [&](const std::string& words, const std::function<bool(const StdItem&)>& fits, bool exact) {
    const auto letter = [&](std::size_t at) {
      return at < text.size() && std::isalnum(static_cast<unsigned char>(text[at]));
    };
    for (std::size_t at = 0;;) {
      at = exact ? text.find(words, at) : Small(text).find(Small(words), at);
      if (at == text.npos) return;
      std::size_t end = at + words.size();
      // Takes a plural "s" along. If a letter or a digit touches the words after that, they are
      // part of a longer word, and the search goes on one character further.
      if (end < text.size() && text[end] == 's') ++end;
      if ((at && letter(at - 1)) || letter(end)) {
        ++at;
        continue;
      }
      const std::string before = text.substr(0, at);
      Named named{.words = text.substr(at, end - at), .fits = fits};
      // Reads the number in front of the words from right to left. The one character right before
      // them may be a space, and from there on digits and commas are taken: "5,000 silver" gives
      // 5000. Without digits, or with another sign such as a bracket right before the words, it
      // can't be read and becomes 0, which means any count.
      std::string digits;
      for (std::size_t i = at;
           i-- > 0 && (std::isdigit(static_cast<unsigned char>(text[i])) || text[i] == ',' || i + 1 == at);)
        if (text[i] != ',' && text[i] != ' ') digits.insert(digits.begin(), text[i]);
      named.count = ReadNumber<std::int64_t>(digits).value_or(0);
      const bool other = before.ends_with("more ") || before.ends_with("your ") || before.ends_with("cost ") ||
                         text.substr(end).starts_with(" can buy");
      if (!other) found.push_back(std::move(named));
      // Blanks out what was found, even if it is no prize, so that a shorter name inside it isn't
      // found as well. The length stays the same, so `at` remains right, and an underscore counts
      // as no letter for the words beside it.
      text.replace(at, end - at, end - at, '_');
    }
  };
  for (const auto& [words, ids] : names) {
    // Items that share a name are judged by the one with the lowest id.
    const StdItem& first = *GetMetaData<StdItem>(*ids.begin());
    // "Night" is a paint, but not every night.
    const bool isName = std::ranges::any_of(
        std::array{ItemType_Vehicle, ItemType_Member, ItemType_Painting, ItemType_Commander, ItemType_Title},
        [&first](PROTO_ITEMPACK::ItemType kind) { return TurnsInto(&first, kind); });
    find(words, [&ids](const StdItem& item) { return ids.contains(item.id); }, isName);
  }
  // Words for a kind of goods come after the names. By then a full name that contains "crate" is
  // blanked out, and it promises that one item, not just any crate.
  for (const auto& [word, stars] : {std::pair("three-star", 3), {"five-star", 5}})
    find(word, [stars](const StdItem& item) { return item.item_star == stars; }, false);
  find("specialist", [](const StdItem& item) { return TurnsInto(&item, ItemType_Member); }, false);
  find("crate", [](const StdItem& item) { return item.item_icon.starts_with("crate"); }, false);
  return found;
}

// A promise is kept by one entry with the right count, or by several that fit and add up to it:
// 100 and 200 keep a promise of 300. Without a number any fitting entry will do.
bool Gets(const Items& given, const Named& promised) {
  std::int64_t sum = 0;
  bool any = false;
  for (const ItemCount& one : given) {
    const auto* item = GetMetaData<StdItem>(one.id);
    if (!item || !promised.fits(*item)) continue;
    any |= !promised.count || one.count == promised.count;
    sum += one.count;
  }
  // `sum` must not be 0 here, or a promise without a number would be kept when nothing fits, as 0
  // equals 0.
  return any || (sum && sum == promised.count);
}

// A place's name without its number: "item1" and "item2" are one.
std::string PlaceOf(const std::string& sheet, std::string_view column) {
  while (!column.empty() && std::isdigit(static_cast<unsigned char>(column.back()))) column.remove_suffix(1);
  return Format("{0}.{1}", sheet, column);
}
const Gives* GivenAt(const std::string& sheet, const std::string& column) {
  // The full name comes first, so a numbered column can have its own entry, such as `describe1`.
  // After that the name without its number is tried, which covers a whole series with one entry.
  for (const std::string& place : {Format("{0}.{1}", sheet, column), PlaceOf(sheet, column)})
    if (const auto found = Given().find(place); found != Given().end()) return &found->second;
  return nullptr;
}
bool IsNoPrize(const std::string& sheet, const std::string& column) {
  // An entry can excuse a whole sheet, one column, or a series of numbered columns.
  return std::ranges::any_of(kNoPrizes, [&](std::string_view place) {
    return place == sheet || place == Format("{0}.{1}", sheet, column) || place == PlaceOf(sheet, column);
  });
}

// The columns that show an item without saying how many: a picture of something that other rows give.
std::vector<std::string> PicturesIn(const std::string& sheet) {
  std::vector<std::string> pictures;
  const RowClass* table = FindRowClass(sheet);
  // Files of data/server have no description of their columns, so no pictures are looked for
  // there.
  if (!table) return pictures;
  for (std::size_t i = 1; i < table->columns.size(); ++i) {
    const Column& column = table->columns[i];
    // An item with a count behind it is already among the goods of its row, so it isn't a picture.
    // The first column is the id and is passed over.
    if (column.kind != ColumnKind::Int || (i + 1 < table->columns.size() && Counts(table->columns[i + 1]))) continue;
    // The column's numbers decide, not its name. At least one row must have a number, and each
    // number there must be an item. A single other number shows that the column means something
    // else.
    bool any = false, items = true;
    for (const Row& row : Data().at(sheet))
      if (const auto number = ReadNumber<std::int64_t>(row.cells.Text(column.name)).value_or(0)) {
        any = true;
        items &= IsItem(number);
      }
    if (any && items) pictures.emplace_back(column.name);
  }
  return pictures;
}

TEST(Promises, AreWhatPlayersGet) {
  UseTables();
  // Places that nobody has entered yet are collected and reported together at the end. As a set,
  // it names the same text in the same column once, however many rows show it.
  std::set<std::string> open;
  int checked = 0;
  const auto check = [&](const std::string& sheet, const std::string& column, const Row& row,
                         const std::vector<Named>& promised, const std::string& text) {
    // Comes before the look into `Given`, so a column needs an entry just when one of its texts
    // names goods.
    if (promised.empty() || IsNoPrize(sheet, column)) return;
    const Gives* gives = GivenAt(sheet, column);
    if (!gives) {
      open.insert(Format("{0}.{1}: {2}", sheet, column, text));
      return;
    }
    const Items given = (*gives)(row);
    for (const Named& one : promised) {
      ++checked;
      EXPECT_TRUE(Gets(given, one)) << Format("{0} {1}, {2}: \"{3}\" promises \"{4}\", and nothing there gives it",
                                              sheet, row.key.empty() ? row.cells.place : row.key, column, text,
                                              one.words);
    }
  };
  for (const auto& [sheet, rows] : Data()) {
    for (const std::string& column : PicturesIn(sheet))
      for (const Row& row : rows)
        if (const auto item = ReadNumber<std::int32_t>(row.cells.Text(column)).value_or(0)) {
          // `PicturesIn` has made sure that each number in this column is an item, so the pointer
          // isn't null. A picture says nothing about how many, so the count stays 0.
          const auto name = Texts().find(GetMetaData<StdItem>(item)->item_name);
          const std::string words = name == Texts().end() ? std::to_string(item) : name->second;
          check(sheet, column, row, {{words, [item](const StdItem& one) { return one.id == item; }}}, words);
        }
    for (const Row& row : rows)
      for (const auto& [column, cell] : row.cells)
        for (const std::string& id : {cell, cell + "Text"}) {
          // A cell is tried as the id of a text and as the start of one that ends with "Text".
          // Empty cells and bare numbers are no ids and are passed over.
          const auto text = id.find_first_not_of("0123456789") == id.npos ? Texts().end() : Texts().find(id);
          if (text != Texts().end()) check(sheet, column, row, GoodsIn(text->second), text->second);
        }
  }
  for (const std::string& place : open)
    ADD_FAILURE() << place << "\n  Does it promise that? What gives it? Add it to this test: `Given`, or `kNoPrizes`";
  // If files or tables couldn't be found, there would be little to compare and the loops would
  // pass without a word.
  EXPECT_GT(checked, 100);
}

TEST(Promises, PaintsFitTheVehicleThatIsSoldWithThem) {
  UseTables();
  int sold = 0;
  for (const auto& [sheet, rows] : Data())
    for (const Row& row : rows)
      for (const ItemCount& one : row.goods)
        for (const ItemCount& other : row.goods) {
          // Looks at each pair of goods in a row, in both orders, for a vehicle and a paint. Goods
          // hold nothing but items, so the look-ups find a row. For an item that is no paint,
          // `PaintOf` gives null and the pair is passed over.
          const StdItem* item = GetMetaData<StdItem>(one.id);
          const StdPaint* paint = PaintOf(*GetMetaData<StdItem>(other.id));
          if (!paint || !TurnsInto(item, PROTO_ITEMPACK::ItemType_Vehicle)) continue;
          ++sold;
          // An item that turns into a vehicle has the vehicle's id in its second parameter.
          EXPECT_TRUE(PaintFits(*paint, *GetMetaData<StdVehicle>(item->item_to_param2)))
              << sheet << " " << row.key << ": " << other.id << " is for another vehicle";
        }
  // Without a single pair the test would have proved nothing.
  EXPECT_GT(sold, 0);
}

// Missions count for no contest (ContestFeature.cpp).
TEST(Promises, ContestsSayThatBattlesAgainstPlayersCount) {
  // Needs just the texts, so the tables aren't loaded here.
  int contests = 0;
  for (const auto& [id, text] : Texts()) {
    if (!id.starts_with("ID_Contest_") || !id.ends_with("Text")) continue;
    ++contests;
    EXPECT_NE(text.find("players"), text.npos) << text;
  }
  // If the ids were ever named differently, no text would be looked at, and this fails instead.
  EXPECT_GT(contests, 0);
}

}  // namespace promises_test
