/*
 * Lists the ranked seasons of one year and opens the details of one of them in a panel over the
 * list. The handlers change the year, the type or the open panel and then call RefreshData, which
 * redraws all that depends on these. The details panel is told of a new year or type only while it
 * is visible; before it is pushed, LoadDatas has to give it the season. A check each second
 * redraws the screen when the present season changes.
 */
#include "activities/career/CareerLogic.h"

#include "base/Format.h"
#include "core/util/ServerCalendar.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "rules/activities/PassLevels.h"
#include "tables/enums.h"
#include "ui/LooseCell.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <iterator>

// The declaration is enough here, since the class serves only as a template argument for opening
// its screen.
class BattlePassMainUILogic;

// ---- CareerItem: one season

class CareerLogic::CareerItem : public LooseCell<const Seasons*> {
public:
  explicit CareerItem(Ref<engine::Node> object) : LooseCell(std::move(object), true) {}
  Callback<void(const Seasons&)> OnSelect;
  void OnClickItem(Ref<engine::Node>) override {
    // mMarked stays false until Show has set mTData, so the pointer is valid whenever this passes.
    // Seasons without a grade don't open.
    if (mMarked) OnSelect(*mTData);
  }

  void Show(const Seasons* season, HighLadderRankType type) {
    mTData = season;
    const CareerPropData& props = season->Of(type);
    mMarked = props.Mark();
    // Null when no season is running; then no cell gets the mark.
    const Seasons* now = CareerManager::Ins().GetCurSeason();
    const bool isNow = now && now->SeasonID == season->SeasonID;
    UpdateActive("CurLabel", isNow);
    UpdateActive("BGBorder", isNow);
    UpdateLabel("MonthLabel", L(season->SeasonName), UICommonUtil::Ink(isNow ? "accent" : "text"));
    UpdateActive("QuailyLabel", mMarked);
    UpdateSprite("QuailyLabel", props.GetRate());
    const std::uint32_t score = props.Of(PROTO_CAREER::emCareerProp_RankScore);
    UpdateSprite("LadderRankSp", mMarked ? CareerRanks::IconOf(type, score) : "Icon_Sports0");
    UpdateLabel("LadderName", mMarked ? CareerRanks::NameOf(type, score) : "");
    UpdateLabel("LadderScore", mMarked ? Format("{0}", score) : "–");
    UpdateLabel("WinRate", mMarked ? CareerText::Percent(props.Rate()) : "–");
    UpdateActive("NoDataLabel", !mMarked);
    UpdateLabel("NoDataLabel", CareerManager::Ins().IsPreSeason(*season)
                                   ? Format(L("ID_Recordnotopen"), CareerPropData::FewestBattles())
                                   : L("ID_Recordnotopen2"));
    constexpr float kDim = 0.6f;
    UpdateAlpha(Part<engine::Widget>("Background"), mMarked ? 1 : kDim);
  }

private:
  bool mMarked = false;  // the player fought enough battles for a grade
};

// ---- CareerLogic: the screen

void CareerLogic::LoadResource() {
  ClosesWith("CloseButton", &CareerLogic::Leave);
  need("RoleCurrencyGrid", mPlayerCurrencyUI, this);
  need("YearBack").click(this, &CareerLogic::PreviousYear);
  need("YearNext").click(this, &CareerLogic::NextYear);
  need("TypeItemSingle").click(this, &CareerLogic::OnClicSingleButton);
  need("TypeItemTeam").click(this, &CareerLogic::OnClicTeamButton);
  need("BpBtn").click(this, &CareerLogic::OnBpBtnClick);
  mSeasons.OnNew([this](CareerItem& cell) { cell.OnSelect = {this, &CareerLogic::VehicleSubUICallBack}; });
  need("CareerWrap", mSeasons);
  mVehicleSubUI = AddSubUI<CareerVehicleSubUI>("VehicleSubUI");
}

void CareerLogic::ShowUI(const Param& param) {
  Listen(CareerManager::Ins().changed, &CareerLogic::RefreshData);
  // Requested after Listen, so that even an immediate answer reaches RefreshData.
  CareerManager::Ins().RequestData();
  const bool returns = IsCovered();  // to the year or season that the player was reading
  // An empty mListed differs from any real year, so a fresh opening scrolls to the present season.
  // When the player returns, the list keeps its place.
  if (!returns) mListed = {};
  Screen::ShowUI(param);
  if (!returns || !mInside) return;
  // HideUI has popped the details, so they are put back. RefreshData then hides the parts of the
  // main view again.
  PushUIBase(mVehicleSubUI);
  RefreshData();
}

void CareerLogic::HideUI() {
  // Must be noted before PopAllUI, which leaves no panel to ask for.
  mInside = bool(GetSubTopUI());
  PopAllUI();
  Screen::HideUI();
}

void CareerLogic::ReloadDatas() {
  mPlayerCurrencyUI->ShowUsual();
  UpdateLabel("TipsLabel", Format(L("ID_RecordTips"), CareerPropData::FewestBattles()));
  RefreshData();
}

void CareerLogic::EverySecond() {
  const Seasons* now = CareerManager::Ins().GetCurSeason();
  // 0 stands for no season here and in mPresent, so the end of a season is noticed as well.
  // RefreshData stores the new ID, so one change causes one redraw.
  if ((now ? now->SeasonID : 0) != mPresent) RefreshData();
}

// tm_year counts from 1900, so 124 means 2024. Until a year is chosen, the result moves on with
// the server's calendar.
int CareerLogic::Year() const { return mChosenYear ? mChosenYear : ServerCalendar::Now().tm_year + 1900; }

// Other games' seasons can leave out years, even the present one.
int CareerLogic::YearBeside(bool later) const {
  const std::vector<int> years = CareerManager::Ins().ColletionYears();
  // Both searches need the years in ascending order. With 2021, 2023 and 2024, a shown 2022 leads
  // to 2023 or 2021, and a shown 2023 to 2024 or 2021.
  const auto next = later ? std::ranges::upper_bound(years, Year()) : std::ranges::lower_bound(years, Year());
  if (later) return next == years.end() ? 0 : *next;
  return next == years.begin() ? 0 : *std::prev(next);
}

void CareerLogic::RefreshData() {
  CareerManager& career = CareerManager::Ins();
  const int year = Year();
  UpdateLabel("YearLabel", Format("{0}", year));
  // Hiding the arrow at 0 matters: ShowYear(0) would jump to the present year instead of a
  // neighbour.
  UpdateActive("YearBack", YearBeside(false) != 0);
  UpdateActive("YearNext", YearBeside(true) != 0);
  UpdateEnabled(Find<engine::Button>("TypeItemSingle"), mCurrentSelectType != HighLadderRankType::SINGLE);
  UpdateEnabled(Find<engine::Button>("TypeItemTeam"), mCurrentSelectType != HighLadderRankType::TEAM);
  const bool inside = bool(GetSubTopUI());
  UpdateActive("MainSubUI", !inside);
  UpdateActive("BpBtn", !inside && UICommonUtil::GetFuntionOpenData(int(FunctionType::CareerWarMakes)));
  const Seasons* now = career.GetCurSeason();
  mPresent = now ? now->SeasonID : 0;
  UpdateActive("SeasonLabel", !inside);
  UpdateLabel("SeasonLabel", L(now ? now->DisplayName : "ID_SeasonName_None"));

  const std::vector<const Seasons*> seasons = career.GetSeasonsByYear(year);
  const auto present = std::ranges::find(seasons, now);
  constexpr int kBefore = 1;
  // One earlier season stays in view: the present one at index 5 gives a start of 4, at index 0 a
  // start of 0. A year without it starts at 0.
  const WrapReload there{.startIndex =
                             present == seasons.end() ? 0 : std::max(int(present - seasons.begin()) - kBefore, 0)};
  // Another list begins at the present season. The same one stays, such as after a season's details.
  const std::pair list(year, seasons.size());
  // The test of inside comes first, so mListed isn't updated while the details are open. A list
  // that changed behind them still counts as another one when they close.
  const bool another = !inside && std::exchange(mListed, list) != list;
  mSeasons.Show(
      seasons, [this](CareerItem& cell, const Seasons* season) { cell.Show(season, mCurrentSelectType); },
      another ? there : kKeepPlace);
}

void CareerLogic::ShowYear(int year) {
  mChosenYear = year;
  RefreshData();
  if (mVehicleSubUI->IsVisible()) mVehicleSubUI->FilterByYear(mChosenYear);
}
void CareerLogic::OnClickType(HighLadderRankType type) {
  mCurrentSelectType = type;
  RefreshData();
  if (mVehicleSubUI->IsVisible()) mVehicleSubUI->FilterByType(type);
}

void CareerLogic::VehicleSubUICallBack(const Seasons& season) {
  mVehicleSubUI->LoadDatas(season, mCurrentSelectType);
  PushUIBase(mVehicleSubUI);
  // Has to follow the push, because it asks GetSubTopUI whether to hide the main view, the
  // season's label and BpBtn.
  RefreshData();
}

void CareerLogic::Leave() {
  if (!GetSubTopUI()) return UISubsystem::CloseUI(this);
  PopAllUI();
  RefreshData();
}

void CareerLogic::OnBpBtnClick() { UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Career)); }
