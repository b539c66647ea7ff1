/*
 * Runs the room from three values: the kind of vehicle, the selected place (0 for none) and
 * whether a filled place shows the replacement list. Clicks change these and call ReloadDatas,
 * which redraws buttons, slots and sets and lets ShowPanel choose the panel. The panels report
 * back through callbacks, and their close buttons take the same way back as the room's own. Server
 * updates arrive as an event that also ends in ReloadDatas.
 */
#include "crew/command_room/screens/CommandRoomMainUILogic.h"

#include "base/Format.h"
#include "crew/command_room/screens/EquipCommandPanels.h"
#include "resources/looks/Vehicles.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

class StorageUILogic;

namespace {

// Nodes count from 1: index 0 is "Type1".
std::string TypeButton(std::size_t number) { return Format("Type{0}", number + 1); }

}  // namespace

void CommandRoomMainUILogic::LoadResource() {
  // Read by the same index as CommandRoomRules::kKinds, so a change of order or number there needs
  // the same change here.
  static constexpr const char* kNames[] = {"ID_Razi", "ID_Vavova", "ID_Helicopter", "ID_VehicleArtillery"};
  ClosesWith("BackButton", &CommandRoomMainUILogic::OnClickBack);
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mPlayerCurrency->ShowUsual({PROTO_ITEMPACK::CurrencyType_CommandRoom});
  for (std::size_t i = 0; i < CommandRoomRules::kKinds.size(); ++i) {
    const Kind kind = CommandRoomRules::kKinds[i];
    const auto button = Find<engine::Node>(TypeButton(i));
    UpdateSprite(GetUIComponet<engine::Sprite>(button, "TypeSprite"), UICommonUtil::GetVehicleType(kind));
    UpdateLabel(GetUIComponet<engine::Label>(button, "TypeLabel"), L(kNames[i]));
    need(TypeButton(i)).click({*this, [this, kind](const Ref<engine::Node>&) {
                                 SoundReplace::PlayUISound("切换载具类型");
                                 SetSelectVehicleType(kind);
                               }});
  }
  // Places run from 1, because 0 means that none is selected. The array is therefore read at place
  // - 1.
  for (std::uint32_t place = 1; place <= CommandRoomRules::kPlaces; ++place) {
    const auto object = Find<engine::Node>(Format("EquipItem{0}", place));
    mSlotItems[place - 1] = MakeCell<CommandRoomPiece>(object);
    AddWidgetClickCallback(object, {*this, [this, place](const Ref<engine::Node>&) { OnClickEquipSlot(place); }});
  }
  need("SuitPropertyShow", mSuits);
  mUpgrade = AddSubUI<EquipCommandUpgradSubUILogic>("EquipCommandUpgradSubUILogic");
  mReplace = AddSubUI<EquipCommandReplaceSubUILogic>("EquipCommandReplaceSubUILogic");
  // Closing a panel must also change the room's selection. If it only went away by itself, the
  // next ReloadDatas would bring it back.
  for (const Ref<CommandRoomPanel>& panel : {Ref<CommandRoomPanel>(mUpgrade), Ref<CommandRoomPanel>(mReplace)})
    panel->OnCloseUI = {*this, [this](const Ref<engine::Node>&) { OnClickBack(); }};
  mUpgrade->OnPlace = {this, &CommandRoomMainUILogic::OnClickEquipSlot};
  mUpgrade->OnReplace = {this, &CommandRoomMainUILogic::OnReplace};
  need("HelpButton").click(this, &CommandRoomMainUILogic::OnClickHelp);
  need("DecomposeButton").click(this, &CommandRoomMainUILogic::OnClickDecompose);
}

void CommandRoomMainUILogic::ShowUI(const Param& param) {
  FunctionUnlockManager::OpenFunction(FunctionType::CommandRoom);
  // Whoever comes back with more papers finds the same piece, and its levels or steps.
  const bool returns = IsCovered();
  // Must be read before Screen::ShowUI, since the upgrade panel falls back to levels whenever it
  // is shown.
  const bool steps = returns && mUpgrade->ShowsSteps();
  if (!returns) {
    SoundReplace::PlayUISound("切换载具类型");
    mCurSelectVehicleType = CommandRoomRules::kKinds.front();
    mCurSelectSlotIndex = 0;
    mReplaces = false;
    mSuits.Restart();
  }
  Screen::ShowUI(param);
  // Brings the steps back after that fall to levels, but only if the upgrade panel is really open.
  // The piece may have gone meanwhile.
  if (steps && mUpgrade->IsVisible()) mUpgrade->ShowMode(true);
  Listen(CommandRoomEvents::Ins().OnActUpdateCommandRoomData, &CommandRoomMainUILogic::ReloadDatas);
}

void CommandRoomMainUILogic::HideUI() {
  PopAllUI();
  Screen::HideUI();
}

void CommandRoomMainUILogic::ReloadDatas() {
  const CommandRoomManager& store = CommandRoomManager::Ins();
  for (std::size_t i = 0; i < CommandRoomRules::kKinds.size(); ++i) {
    const Kind kind = CommandRoomRules::kKinds[i];
    // The button of the current kind can't be pressed again.
    UpdateEnabled(Find<engine::Button>(TypeButton(i)), kind != mCurSelectVehicleType);
    UpdateActive(GetUIGameObject(Find<engine::Node>(TypeButton(i)), "RedSprite"),
                 store.IsShowRedPointByVehicleType(kind));
  }
  for (std::uint32_t place = 1; place <= CommandRoomRules::kPlaces; ++place) {
    const auto piece = store.GetCommandRoomCurSlotNewEquipped(mCurSelectVehicleType, place);
    mSlotItems[place - 1]->Show(piece);
    // Only an empty place gets the red point here, however the store answers for a filled one.
    mSlotItems[place - 1]->SetRed(!piece && store.IsShowSlotRedPoint(place));
    mSlotItems[place - 1]->SetSelected(place == mCurSelectSlotIndex);
  }
  mSuits.Show(mCurSelectVehicleType);
  ShowPanel();
}

// An empty slot only has the list of fitting pieces.
void CommandRoomMainUILogic::ShowPanel() {
  // Looked up afresh on each reload, so taking a piece off turns the upgrade panel into the list,
  // and fitting one into an empty place that is still selected does the reverse.
  const bool filled =
      bool(CommandRoomManager::Ins().GetCommandRoomCurSlotNewEquipped(mCurSelectVehicleType, mCurSelectSlotIndex));
  Ref<CommandRoomPanel> panel;
  if (mCurSelectSlotIndex)
    panel = filled && !mReplaces ? Ref<CommandRoomPanel>(mUpgrade) : Ref<CommandRoomPanel>(mReplace);
  UpdateActive("SuitPropertyShow", !panel);
  // Pops only when another panel is due. A plain reload keeps the open one, with its state.
  if (GetSubTopUI() != Ref<UIBase>(panel)) PopAllUI();
  if (!panel) return;
  // Comes before the push, so a new panel knows its kind and place when it is shown. One that is
  // already visible reloads itself in SetData.
  panel->SetData(mCurSelectVehicleType, mCurSelectSlotIndex);
  if (!GetSubTopUI()) PushUIBase(panel);
}

void CommandRoomMainUILogic::SetSelectVehicleType(Kind kind) {
  mCurSelectVehicleType = kind;
  // Place 0 closes the panel, as the selected place belonged to the former kind.
  OnClickEquipSlot(0);
}

// Also ends replacing, so a filled place opens with its upgrade panel.
void CommandRoomMainUILogic::OnClickEquipSlot(std::uint32_t place) {
  mCurSelectSlotIndex = place;
  mReplaces = false;
  ReloadDatas();
}

void CommandRoomMainUILogic::OnReplace() {
  mReplaces = true;
  ReloadDatas();
}

void CommandRoomMainUILogic::OnClickBack() {
  // One level per click. With a replacement list open for a filled place 3, the first click
  // returns to upgrading place 3, the second to the sets, and the third closes the room. The list
  // of an empty place isn't a replacement and goes straight to the sets.
  if (mReplaces) return OnClickEquipSlot(mCurSelectSlotIndex);
  if (mCurSelectSlotIndex) return OnClickEquipSlot(0);
  UISubsystem::CloseUI(this);
}

void CommandRoomMainUILogic::OnClickHelp() {
  UIHelper::ShowRuleDes({.Title = L("ID_CommandRoom_Help_Title"), .Rule = L("ID_CommandRoom_Help_Desc")});
}

void CommandRoomMainUILogic::OnClickDecompose() { UISubsystem::PushUIPlugin<StorageUILogic>(nullptr, 0); }
