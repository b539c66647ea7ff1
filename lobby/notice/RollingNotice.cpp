#include "lobby/notice/RollingNotice.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "base/Number.h"
#include "battle/results/ShowResults.h"
#include "engine/render/screen.h"
#include "engine/ui/arrange.h"
#include "engine/ui/label.h"
#include "engine/ui/shown.h"
#include "lobby/main/Arrival.h"
#include "resources/looks/Vehicles.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_equip.h"
#include "tables/rows_general.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <optional>

class DepotMainUILogic;

namespace {

enum NoticeParamType { ConstValue = 1, Function, Item, Weapon, Vehicle, ItemByJson };

template <class Row> const Row* RowOf(std::string_view id) {
  const auto number = ReadNumber<std::uint32_t>(id);
  return number ? GetMetaData<Row>(*number) : nullptr;
}

std::string NameOf(const StdVehicle& row) {
  return Format(L("ID_Notice_Vehicle"), UICommonUtil::GetVehicleTypeName(int(row.type)), L(row.name));
}
std::string NameOf(const StdEquip& row) { return L(row.name); }
// What turns into a vehicle or weapon has its name. In other tables the item's own can be another.
std::string NameOf(const StdItem& row) {
  using namespace PROTO_ITEMPACK;
  const auto* vehicle = TurnsInto(&row, ItemType_Vehicle) ? GetMetaData<StdVehicle>(row.item_to_param2) : nullptr;
  const auto* weapon = TurnsInto(&row, ItemType_Equip) ? GetMetaData<StdEquip>(row.item_to_param2) : nullptr;
  return vehicle ? NameOf(*vehicle) : weapon ? NameOf(*weapon) : L(row.item_name);
}
template <class Row> std::string NameIn(const std::string& id) {
  const Row* row = RowOf<Row>(id);
  return row ? NameOf(*row) : id;
}

// nullopt if the parameter has no text: the bulletin isn't shown then.
std::optional<std::string> GetNoticeParam(const std::string& param, int type) {
  switch (type) {
    case Function: {
      std::string id = "ID_" + param;
      std::ranges::replace(id, '.', '_');
      std::string text = L(id);
      return text.find("ID_") == text.npos ? std::optional(std::move(text)) : std::nullopt;
    }
    case Item: return NameIn<StdItem>(param);
    case Weapon: return NameIn<StdEquip>(param);
    case Vehicle: return NameIn<StdVehicle>(param);
    case ItemByJson: {  // for example ["1001"]
      const std::size_t from = param.find("[\""), to = param.find("\"]", from);
      const std::string id = to == param.npos ? "" : param.substr(from + 2, to - from - 2);
      return ReadNumber<std::uint32_t>(id) ? NameIn<StdItem>(id) : "";
    }
    default: return param;
  }
}

// What is about the player waits for the main screen. It would tell what is in a chest that they haven't opened yet, or
// of a promotion before their battle's result does.
bool MayRun(const Bulletin& bulletin) {
  return !GlobalDatas::Datas().IsSelf(bulletin.RoleID) || Arrival::Ins().InSight();
}

// How far from the screen's middle a bar of this width fits between a page's title and its balances; nullopt: nowhere.
std::optional<float> GapInHead(const engine::Node& page, float width) {
  constexpr float kMargin = 16;
  const Ref<engine::Node> balances = engine::FindBelow(page, "RoleCurrencyGrid");
  const Ref<engine::Canvas> canvas = balances ? engine::Canvas::Of(*balances) : nullptr;
  if (!canvas) return {};
  for (const engine::Node* beside : balances->Parent()->Children())
    if (const auto title = beside->Get<engine::Label>()) {  // it has all the room that is left
      if (title->size.x - title->PrintedSize().x < width + 2 * kMargin) return {};
      const engine::Vec3 end{title->Area().x + title->size.x, 0, 0};
      return TransformPoint(ToCanvas(*canvas, *beside), end).x - kMargin - width / 2;
    }
  return {};
}

}  // namespace

std::string TextOf(const Bulletin& bulletin) {
  if (bulletin.TemplateID == 0) return bulletin.ParamList.empty() ? "" : bulletin.ParamList.front();
  const StdNotice* row = GetMetaData<StdNotice>(bulletin.TemplateID);
  if (!row) return {};
  constexpr int kMostGaps = 100;  // a wrong number in a table needn't stop all bulletins
  std::vector<std::string> gaps(
      std::max(std::size_t(std::clamp(row->ConditionCount, 0, kMostGaps)), bulletin.ParamList.size()));
  for (std::size_t i = 0; i < bulletin.ParamList.size(); ++i) {
    auto gap = GetNoticeParam(bulletin.ParamList[i], row->GetIntProperty(Format("Condition{0}", i + 1)));
    if (!gap) return {};
    gaps[i] = std::move(*gap);
  }
  const std::vector<FormatArg> arguments(gaps.begin(), gaps.end());
  const std::string line = L(row->describe);
  std::string text = FormatArgs(line, arguments);
  const bool hasOpenGaps = text == line && line.find('{') != line.npos;  // it asks for more than the server sends
  return hasOpenGaps ? "" : text;
}

// "The server restarts in 5 minutes" may have to wait for the end of a battle.
void RollingDataManager::Queue::Receive(Bulletin bulletin) {
  if (!FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::RollNotice))) return;
  const StdNotice* row = GetMetaData<StdNotice>(bulletin.TemplateID);
  if (row && row->describe == "ID_Bulletin_Restart") bulletin.Until = Clock::Now() + Clock::kMinute;
  const bool own = GlobalDatas::Datas().IsSelf(bulletin.RoleID);
  waiting.insert(own ? waiting.begin() : waiting.end(), std::move(bulletin));
}

void RollingNotice::ShowAll() {
  const auto show = [](const auto& bar) {
    if (bar && !bar->IsVisible()) bar->ShowUI({});
  };
  UISubsystem::GetUIPlugin<RollingNotice>(show);
  UISubsystem::GetUIPlugin<RollingSystemNotice>(show);
}

void RollingNotice::LoadResource() {
  need("Sprite", mBackground);
  need("Label", mTextLabel);
  UpdateActive(mBackground, false);
  constexpr float kNarrow = 1.5f;  // aspect ratio
  mShares = engine::Module<engine::Screen>().Aspect() <= kNarrow;
  if (const auto anchor = mBackground->Get<engine::UIAnchor>()) mOnMain = anchor->offset;
}

// A wide main screen has room for both bars, where the layout has them. Other screens have their title and balances
// there: the bar runs between these where it fits, or else below them, or above a window's head. A second one, which
// began on the main screen, runs further down. On narrow screens the balances take its place: the main screen has room
// for one bar above the vehicle, others only for a short one.
void RollingNotice::FindRoom() {
  const auto anchor = mBackground->Get<engine::UIAnchor>();
  const auto place = mBackground->Get<engine::Place>();
  if (!anchor || !place) return;
  const Ref<UIBase> over = UISubsystem::GetTopUI();
  const Ref<engine::Node> below = over ? over->GetGameObject() : nullptr;
  const Ref<engine::Sprite> ground = below ? below->Get<engine::Sprite>() : nullptr;
  const bool main = UISubsystem::IsTop<DepotMainUILogic>(), window = ground && ground->sprite == "dim";
  const float width = !mShares ? place->size.x : main || window ? 400 : 134;
  const auto gap = below && !main && !window ? GapInHead(*below, width) : std::nullopt;
  engine::Vec2 at = mOnMain;
  if (gap && !mIsSecond)
    at = {*gap, 19};
  else if (mShares)
    at = main ? engine::Vec2{-65, 212} : window ? engine::Vec2{0, 2} : engine::Vec2{-66, 66};
  else if (!main)
    at.y = (window ? 2 : 60) + (mIsSecond && !gap ? 40 : 0);
  if (anchor->offset == at && place->size.x == width) return;
  anchor->offset = at;
  place->size.x = mBackground->Get<engine::Widget>()->size.x = width;
  engine::ArrangeSoon(*mBackground->Parent());
}

float RollingNotice::Way() const {
  return (UIHelper::GetUIWidgetWidth(mBackground->Get<engine::Widget>()) + mTextLabel->WidthInOneLine()) / 2;
}

bool RollingNotice::Begin(const std::string& text) {
  if (text.empty()) return false;
  UpdateActive(mBackground, true);
  const Ref<engine::Node>& runs = RollingDataManager::Ins().runs;
  mIsSecond = runs && runs != mBackground;
  FindRoom();
  UpdateLabel(mTextLabel, text);
  constexpr float kCharacters = 4;  // a second
  const auto characters = std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; });
  mPlace = Way();
  mSpeed = 2 * mPlace * kCharacters / float(characters);
  return true;
}

void RollingNotice::OnUpdate(float DeltaTime) {
  if (UIHelper::IsLoading()) return;  // the main screen opens below the loading screen
  auto& waiting = Queue().waiting;
  Ref<engine::Node>& runs = RollingDataManager::Ins().runs;
  if (!mIsShow) {
    if (IsResultOpen()) return;  // they would run across "Victory"
    const auto next = std::ranges::find_if(waiting, MayRun);
    const bool both = !mShares && UISubsystem::IsTop<DepotMainUILogic>();  // have room
    if (next == waiting.end() || (runs && !both)) return;
    mIsShow = (next->Until == 0 || Clock::Now() < next->Until) && Begin(TextOf(*next));
    waiting.erase(next);
    if (!mIsShow) return;
    if (!runs) runs = mBackground;
  }
  FindRoom();  // screens open and close meanwhile, and get their balances
  mPlace -= mSpeed * DeltaTime;
  UpdatePosition(mTextLabel, {mPlace, 0, 0});
  if (mPlace > -Way()) return;
  mIsShow = false;
  if (runs == mBackground) runs = nullptr;
  UpdateActive(mBackground, false);
}
