/*
 * Shows the sets of vehicles in order of id, each with its vehicles, the player's progress and the
 * bonuses it gives. ReloadDatas gathers the rows and hands each to TypeItempProfile::Init, which
 * asks VehicleForPlace for one vehicle per place, counts the owned ones and passes vehicles and
 * bonuses on to two inner lists. Sets and skills are held as pointers to table rows, so the cells
 * own none of that data.
 */
#include "garage/handbook/HandBookUILogic.h"

#include "base/Format.h"
#include "lobby/vehicles/UserVehicleItemButton.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/Collections.h"
#include "state/garage/properties/PropShowProperty.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/skills/SkillUIHelper.h"

#include <algorithm>

// A declaration is enough, since the click handler below only names the screen as a template
// argument.
class VehicleUpgradeUILogic;

namespace {

// The vehicle that represents a place of a set: the newest one that the player owns, or else the first that fits.
VehicleDatas::Vehicle VehicleForPlace(const std::vector<std::int32_t>& vehicles) {
  const VehicleDatas::Vehicles& all = VehicleDatas::Ins().CurVehiclesHaveList;
  // The search runs from the back of the list. If owned vehicles at positions 3 and 7 both fit the
  // place, the one at 7 is returned, so the result depends on the order of that list. The list can
  // also hold vehicles that aren't owned, hence the test.
  const auto own = std::find_if(all.rbegin(), all.rend(), [&vehicles](const VehicleDatas::Vehicle& one) {
    return one->IsOwn() && std::ranges::count(vehicles, one->Id()) > 0;
  });
  if (own != all.rend()) return *own;
  // With no owned vehicle, the order of the ids in the place decides. Ids that are not known here
  // are skipped.
  for (const std::int32_t id : vehicles)
    if (auto first = VehicleDatas::Ins().Of(std::uint32_t(id))) return first;
  return nullptr;  // they are newer than this game
}

// Says which vehicles benefit from a set. Only case 2 reads sphere_param, and an unknown sphere
// leaves the text empty.
std::string ScopeOf(const StdCollection& set) {
  switch (set.sphere) {
    case 1: return L("ID_ALLVehicleTakeEffect");
    case 2: return Format(L("ID_TypeVehicleTakeEffect"), UICommonUtil::GetVehicleName(set.sphere_param));
    case 3: return L("ID_CurSpecificVehicleTakeEffect");
    default: return {};
  }
}

struct Bonus {  // either a property or a skill
  std::string property;
  // Null marks a property. HBPropertyItem::Show decides by this pointer which of the two it
  // displays.
  const StdScience* skill = nullptr;
};

// Lists properties before skills. A pair of property ids can yield several entries, a skill id one
// at most: pairs that give 2, 1 and 0 properties, with one skill id that has a row, make four
// entries.
std::vector<Bonus> BonusesOf(const StdCollection& set) {
  std::vector<Bonus> all;
  // The first element settles the type of the list, so the other two can be plain braces.
  for (const auto& [props, convert] : {std::pair(set.fightpropid, set.fightconvertid),
                                       {set.fightpropid2, set.fightconvertid2},
                                       {set.fightpropid3, set.fightconvertid3}})
    for (const PropShowProperty& one :
         VehiclePropertyManager::GetPropertys(GetMetaData<StdFightProp>(props), GetMetaData<StdFightConvert>(convert)))
      all.push_back({.property = one.PropName() + " " + one.ValueUI() + one.ShowUnit()});
  for (const std::int32_t id : {set.collection_skillid, set.collection_skillid2, set.collection_skillid3})
    if (const auto* skill = GetMetaData<StdScience>(id)) all.push_back({.skill = skill});
  return all;
}

}  // namespace

class HandBookUILogic::HBVehicleItem : public UserVehicleItemButton {
public:
  using UserVehicleItemButton::UserVehicleItemButton;
  // Ownership isn't tested in this handler, so it opens the screen for a silhouette too.
  void OnClickItem(Ref<engine::Node>) override { UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, mTData); }

  void Show(const VehicleDatas::Vehicle& vehicle) {
    ReloadDatas(vehicle);
    const float light = vehicle->IsOwn() ? 1.0f : 0.0f;  // vehicles that the player doesn't own are silhouettes
    // The colour is set in both cases, so a cell that once showed a silhouette gets its normal
    // look back when it shows an owned vehicle.
    UpdateColor(Find<engine::Picture>("VehicleSprite"), {light, light, light, 1});
  }
};

class HandBookUILogic::HBPropertyItem : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override {
    // Bound once, but ss is read at the time of the click, so the text is that of the bonus shown
    // last. Show hides the button while ss is null, and the handler relies on that when it
    // dereferences ss.
    need("detialButton").click({*this, [this](const Ref<engine::Node>&) {
                                  UIHelper::ShowRuleDes(
                                      {.Title = L(ss->name),
                                       .Rule = SkillUIHelper::GetSkillDes(ss, 1, UICommonUtil::Ink("good"))});
                                }});
  }
  void Show(const Bonus& bonus) {
    ss = bonus.skill;
    UpdateLabel("propertyLabel", ss ? L(ss->name) : bonus.property);
    UpdateActive("detialButton", ss != nullptr);
  }

private:
  const StdScience* ss = nullptr;
};

class HandBookUILogic::TypeItempProfile : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override {
    need("VehicleGrid", mProviewVehicleItems);
    need("PropertyGrid", mListPropertyItem);
    need("HideshowButton").click(this, &TypeItempProfile::OnHideShowClick);
  }

  void Init(const StdCollection* set) {
    const auto places = Collections::PlacesOf(*set);
    std::vector<VehicleDatas::Vehicle> vehicles;
    // A place without a known vehicle gets no cell but still counts in places.size(). A set of
    // five places, one of them unknown and two owned, shows four vehicles and "2/5", and can't
    // become complete.
    for (const auto& place : places)
      if (auto vehicle = VehicleForPlace(place)) vehicles.push_back(std::move(vehicle));
    const auto own = std::size_t(std::ranges::count_if(vehicles, [](const auto& one) { return one->IsOwn(); }));
    const bool complete = own == places.size();
    UpdateTexture("IconTexture", GamePathHelper::GetIconPath(set->icon));
    UpdateSprite("BigTypeSprite", set->res2_id);
    // The cell's own sprite exists in two versions: a res_id of 7 gives "collection.7", or
    // "collection.7.complete" once all places are owned.
    UpdateSprite(RootObj->Get<engine::Sprite>(),
                 Format(complete ? "collection.{0}.complete" : "collection.{0}", set->res_id));
    UpdateLabel(Find<engine::Label>("ItemNameLabel"), L(set->entry_name),
                UICommonUtil::Ink(complete ? "accent" : "text"));
    UpdateLabel("CountLabel", Format("{0}/{1}", own, places.size()));
    UpdateLabel("LimitLabel", ScopeOf(*set));
    UpdateActive("razi_ui_yanfa_quan", complete);
    // The list is moved away here, so everything that counts or inspects the vehicles has to come
    // earlier.
    mProviewVehicleItems.Show(std::move(vehicles), &HBVehicleItem::Show);
    mListPropertyItem.Show(BonusesOf(*set), &HBPropertyItem::Show);
  }

private:
  // Folds only the vehicles; the bonuses stay visible. Init doesn't touch the state, so a reload
  // leaves a folded cell folded.
  void OnHideShowClick() {
    curState_b = !curState_b;
    UpdateActive("VehicleGrid", curState_b);
    UpdateSprite("IconSprite", curState_b ? "chart_btn_2" : "chart_btn_1");
  }

  bool curState_b = true;  // unfolded
  CellList<HBVehicleItem> mProviewVehicleItems;
  CellList<HBPropertyItem> mListPropertyItem;
};

void HandBookUILogic::LoadResource() {
  need("UI_Table", mListItemProfile);
  need("HelpSprite").click({*this, [](const Ref<engine::Node>&) {
                              UIHelper::ShowRuleDes({.Title = L("ID_HandBook"), .Rule = L("ID_Help_StdCollection1")});
                            }});
}

void HandBookUILogic::ReloadDatas() {
  std::vector<const StdCollection*> sets;
  for (const StdCollection& set : GetMetaDataMap<StdCollection>()) sets.push_back(&set);
  std::ranges::sort(sets, {}, &StdCollection::id);
  mListItemProfile.Show(std::move(sets), &TypeItempProfile::Init, kKeepPlace);
}
