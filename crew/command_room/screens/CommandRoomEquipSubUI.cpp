/*
 * Lists the free pieces and adds a mode in which many are picked and broken together. Picks are
 * kept as instance ids in mSelectDecomposeInstId, which the tiles, the star buttons and the label
 * read. A change to the picks ends in ReloadDatas, except for a mode switch on an invisible page.
 * The room's update event leads there too, and drops ids whose pieces are no longer free.
 */
#include "crew/command_room/screens/CommandRoomEquipSubUI.h"

#include "base/Format.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

class CommandRoomEquipInfoUILogic;

namespace {

constexpr int kAllStars = 0, kRedStars = 6;  // keys from there on: one red star less

// Puts plain and red stars on one scale: five stars with StarColour 1 give 6, the first red key. A
// piece without a table row gets 0, so no button but the one for all pieces matches it.
int StarKey(const CommandRoomManager::Equip& piece) {
  const StdCommandRoom* row = CommandRoomManager::GetStdCommandRoom(*piece);
  return row ? row->Star + row->StarColour : 0;
}

std::vector<CommandRoomManager::Equip> FreePieces() { return CommandRoomManager::Ins().GetCommandRoomAllNotEquipped(); }

}  // namespace

void CommandRoomEquipSubUI::LoadResource() {
  StoragePage::LoadResource();
  AddFilter({}, FreePieces);
  need("BatchDecomposeButton").click(this, &CommandRoomEquipSubUI::OnClicBatchDecomposeButton);
  need("CancelDecomposeButton").click(this, &CommandRoomEquipSubUI::OnClicCancelDecomposeButton);
  need("DecomposeButton").click(this, &CommandRoomEquipSubUI::OnClicDecomposeButton);
  // The set sorts the keys and drops repeats, so there is one button per key, beginning with 0 for
  // all pieces.
  std::set<int> stars{kAllStars};
  for (const StdCommandRoom& row : GetMetaDataMap<StdCommandRoom>()) stars.insert(row.Star + row.StarColour);
  const auto first = Find<engine::Node>("StarButton");
  for (const int key : stars) {
    const auto object = NewUIObjectInstance(first);
    object->name = Format("Star{0}", key);
    const auto button = MakeCell<SelectBtn>(
        object, key, SelectBtn::DelegateClickSelectBtn(this, &CommandRoomEquipSubUI::OnClickSelectBtn));
    button->RedStar = key >= kRedStars;
    button->SetText(L(key == kAllStars ? "ID_ALL" : button->RedStar ? "ID_X_RedStar" : "ID_X_Star"));
    button->SetActive(true);
    mSelectStarBtns[key] = button;
  }
  // The pattern node is hidden only after the loop, and the copies are turned on one by one.
  UpdateActive(first, false);
}

void CommandRoomEquipSubUI::ShowUI(const Param& param) {
  // Drops the picks of an earlier visit. SetSelecting reloads only a visible page.
  SetSelecting(false);
  StoragePage::ShowUI(param);
  Listen(CommandRoomEvents::Ins().OnActUpdateCommandRoomData, &CommandRoomEquipSubUI::ReloadDatas);
}

void CommandRoomEquipSubUI::ReloadDatas() {
  const auto pieces = FreePieces();
  // Without this, pieces that were broken or fitted meanwhile would still count in the label.
  std::erase_if(mSelectDecomposeInstId, [&](std::uint32_t id) {
    return std::ranges::none_of(pieces, [id](const Equip& piece) { return piece->inst_id == id; });
  });
  UpdateActive("BatchDecomposeButton", !mSelecting && !pieces.empty());
  UpdateActive("CancelDecomposeButton", mSelecting);
  UpdateActive("DecomposeButton", mSelecting);
  UpdateActive("StarGrid", mSelecting);
  const CommandRoomManager& room = CommandRoomManager::Ins();
  UpdateLabel("SelectedLabel", mSelecting
                                   ? Format(L("ID_Tip_Value"), L("ID_AlreadyChosen"), mSelectDecomposeInstId.size())
                               : room.IsFull() ? Format("{0}/{0}", room.most)  // new pieces wait in the mail
                                               : L("ID_PieceFree"));
  // A star button is marked while all pieces with its number of stars are selected.
  for (const auto& [key, button] : mSelectStarBtns) {
    int all = 0, selected = 0;
    for (const Equip& piece : pieces) {
      if (key != kAllStars && StarKey(piece) != key) continue;
      ++all;
      selected += int(mSelectDecomposeInstId.count(piece->inst_id));
    }
    // The first test keeps a button unmarked when no piece has its stars, as 0 of 0 would
    // otherwise pass as complete.
    button->SetSelect(all && all == selected);
  }
  StoragePage::ReloadDatas();
}

void CommandRoomEquipSubUI::OnNewTile(StorageCommandRoomEquipItem& tile) {
  // Tiles hold no selection of their own but ask the page, so a reload is enough to bring their
  // marks up to date.
  tile.OnActIsSelecting = {*this, [this] { return mSelecting; }};
  tile.OnActCheckIsSelect = {*this,
                             [this](const Equip& piece) { return mSelectDecomposeInstId.contains(piece->inst_id); }};
  tile.OnActSelectItemCallback = {*this, [this](StorageCommandRoomEquipItem& picked) { OnSelectEquip(picked.Data()); }};
}

void CommandRoomEquipSubUI::OnClickItem(const Equip& piece) {
  if (mSelecting) return OnSelectEquip(piece);
  UISubsystem::PushUIPlugin<CommandRoomEquipInfoUILogic>(nullptr, *piece);
}

void CommandRoomEquipSubUI::OnSelectEquip(const Equip& piece) {
  // Toggles: erase returns 0 when the id wasn't picked, and only then is it added.
  if (!mSelectDecomposeInstId.erase(piece->inst_id)) mSelectDecomposeInstId.insert(piece->inst_id);
  ReloadDatas();
}

void CommandRoomEquipSubUI::OnClickSelectBtn(std::int32_t index, bool selected) {
  // Changes only the pieces of this key and leaves other picks alone. With 4 and then 5 pressed,
  // both groups are selected.
  for (const Equip& piece : FreePieces()) {
    if (index != kAllStars && StarKey(piece) != index) continue;
    if (selected)
      mSelectDecomposeInstId.insert(piece->inst_id);
    else
      mSelectDecomposeInstId.erase(piece->inst_id);
  }
  ReloadDatas();
}

void CommandRoomEquipSubUI::SetSelecting(bool selecting) {
  mSelecting = selecting;
  mSelectDecomposeInstId.clear();
  if (IsVisible()) ReloadDatas();
}

void CommandRoomEquipSubUI::OnClicDecomposeButton() {
  // Starts from the pieces free right now and keeps the picked ones. The picks stay as they are,
  // so a refusal loses nothing, and ReloadDatas removes the broken ones later.
  auto pieces = FreePieces();
  std::erase_if(pieces, [this](const Equip& piece) { return !mSelectDecomposeInstId.contains(piece->inst_id); });
  CommandRoomText::AskToBreak(pieces);
}
