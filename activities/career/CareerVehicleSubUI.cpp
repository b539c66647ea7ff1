/*
 * Shows one season in detail: a filter of the year's months, the grade, the statistics, a graph
 * and a turning preview of the vehicle. The season is kept as year and month and looked up at each
 * draw, so no pointer to it has to outlive a change of the manager's data. LoadDatas only stores
 * the choice for the next draw, while the filter methods store theirs and redraw at once. mJump
 * asks that draw to scroll the months to the chosen one.
 */
#include "activities/career/CareerVehicleSubUI.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "engine/ui/drawn.h"
#include "scene/camera/DepotCameraFollow.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

using namespace PROTO_CAREER;

// Passes on thousandths, rounded by adding a half before the cut: 0.4567 gives 457. This holds for
// shares from 0 up.
std::string CareerText::Percent(float share) { return GameUtil::PercentText(int(share * 1000 + 0.5f)); }

class CareerVehicleSubUI::MonthFilterItem : public Cell<const Seasons*> {
public:
  explicit MonthFilterItem(Ref<engine::Node> object) : Cell<const Seasons*>(std::move(object), true) {}
  TFunctionCallback<int> OnSelect;  // with the season's month
  void OnClickItem(Ref<engine::Node>) override { OnSelect(mTData->Month()); }
  void Show(const Seasons* season, bool chosen) {
    mTData = season;
    UpdateLabel("Label", L(season->SeasonName));
    // The chosen month can't be tapped again.
    UpdateEnabled(RootObj->Get<engine::Button>(), !chosen);
  }
};

class CareerVehicleSubUI::Statistic : public Cell<> {
public:
  using Cell<>::Cell;
  // The first string is a text ID that is translated here; the second is shown as it is.
  void Show(const std::pair<std::string, std::string>& line) {
    UpdateLabel("Name", L(line.first));
    UpdateLabel("Value", line.second);
  }
};

void CareerVehicleSubUI::LoadResource() {
  mMonthFilter.OnNew([this](MonthFilterItem& cell) { cell.OnSelect = {this, &CareerVehicleSubUI::FilterByMonth}; });
  need("MonthFilter", mMonthFilter);
  need("Statistics", mStatistics);
}

void CareerVehicleSubUI::ShowUI(const Param& param) {
  Listen(CareerManager::Ins().changed, &CareerVehicleSubUI::ReloadDatas);
  Screen::ShowUI(param);
}
void CareerVehicleSubUI::HideUI() {
  // The preview is dropped while the panel is hidden. ShowVehicle creates it again at the next
  // draw.
  mPreview.ClearPreview();
  Screen::HideUI();
}

// ---- choosing the season

void CareerVehicleSubUI::LoadDatas(const Seasons& season, HighLadderRankType type) {
  mYear = season.Year();
  mMonth = season.Month();
  mCurrentSelectType = type;
  mJump = true;
}
void CareerVehicleSubUI::FilterByYear(int year) {
  mYear = year;
  CareerManager& career = CareerManager::Ins();
  const std::vector<const Seasons*> seasons = career.GetSeasonsByYear(year);
  // mYear is already the new one, so this looks for the same month in that year. If it has none,
  // the year's first season is taken.
  const Seasons* same = Season();
  if (!same && !seasons.empty()) mMonth = seasons.front()->Month();  // the player came later than in this month
  if (same && !career.IsPreSeason(*same)) mMonth = career.GetCurSeason()->Month();  // it hasn't begun yet
  mJump = true;
  ReloadDatas();
}
void CareerVehicleSubUI::FilterByType(HighLadderRankType type) {
  // Leaves mJump alone: the months are the same, so their list keeps its place.
  mCurrentSelectType = type;
  ReloadDatas();
}
void CareerVehicleSubUI::FilterByMonth(int month) {
  mMonth = month;
  ReloadDatas();
}
const Seasons* CareerVehicleSubUI::Season() const { return CareerManager::Ins().FindSeason(mYear, mMonth); }

// ---- display

void CareerVehicleSubUI::ReloadDatas() {
  const Seasons* season = Season();
  const std::vector<const Seasons*> seasons = CareerManager::Ins().GetSeasonsByYear(mYear);
  constexpr int kBefore = 2;
  // Two earlier months stay in view: the season at index 5 gives a start of 3, at index 1 a start
  // of 0.
  const WrapReload there{.startIndex =
                             std::max(int(std::ranges::find(seasons, season) - seasons.begin()) - kBefore, 0)};
  // The exchange uses mJump up, so later redraws, such as after new data, don't move a list that
  // the player has scrolled.
  mMonthFilter.Show(
      seasons, [season](MonthFilterItem& cell, const Seasons* one) { cell.Show(one, one == season); },
      std::exchange(mJump, false) ? there : kKeepPlace);
  // The months are already filled by now, so another one can be chosen even if this one has no
  // season.
  if (!season) return;
  const CareerPropData& props = season->Of(mCurrentSelectType);
  const bool marked = props.Mark();
  const std::uint32_t score = props.Of(emCareerProp_RankScore);
  UpdateLabel("SeasonName", L(season->DisplayName));
  UpdateActive("QuailyLabel", marked);
  UpdateSprite("QuailyLabel", props.GetRate());
  UpdateSprite("LadderRankSp", marked ? CareerRanks::IconOf(mCurrentSelectType, score) : "Icon_Sports0");
  UpdateLabel("LadderName", marked ? CareerRanks::NameOf(mCurrentSelectType, score) : "–");
  // Doesn't depend on the grade: the vehicle also appears after too few battles.
  ShowVehicle(props.VehicleId);

  const auto number = [&](emCareerProp prop) { return Format("{0}", props.Of(prop)); };
  // Pairs of text ID and finished value, in the order in which they are listed.
  std::vector<std::pair<std::string, std::string>> lines{
      {"ID_Statistics_BattleCount", number(emCareerProp_RankCount)},
      {"ID_Statistics_WinCount", number(emCareerProp_WinCount)},
      {"ID_WinRate", CareerText::Percent(props.Rate())},
      {"ID_LadderScoreTitle", Format("{0}", score)},
      {"ID_Statistics_AtkRate", CareerText::Percent(props.AtkRate())},
      {"ID_Statistics_SurvivalRate", CareerText::Percent(props.SurvivalRate())},
      {"ID_Statistics_MvpTime", number(emCareerProp_MVP)},
      {"ID_Statistics_DestroyCount", number(emCareerProp_AtkKill)},
      {"ID_Statistics_AssistCount", number(emCareerProp_AssistAtk)},
      {"ID_Statistics_LighterCount", number(emCareerProp_Lighter)},
      {"ID_Statistics_FlagCount", Format("{0}", props.FlagCount())},
      {"ID_Statistics_AtkOut", number(emCareerProp_AtkOut)}};
  // Without a grade the names stay and only the values turn into dashes, so the list keeps its
  // length.
  if (!marked)
    for (auto& [name, value] : lines) value = "–";
  mStatistics.Show(std::move(lines), &Statistic::Show);

  std::vector<float> points;
  // A score of 85 becomes 0.85. Without a grade each point is 0 instead of being left out, so the
  // graph keeps its number of points.
  for (const float worth : props.Scores()) points.push_back(marked ? worth / 100 : 0);
  Find<engine::UIGraphics>("Graphics")->PointValues = std::move(points);
}

// The vehicle that the player drove most, even if they don't own it any more. Without battles it is the selected one.
void CareerVehicleSubUI::ShowVehicle(std::uint32_t id) {
  // An id of 0 or one that isn't found leaves driven null. The preview then falls back to the
  // selected vehicle, but the name becomes a dash, so that vehicle isn't presented as the one
  // used.
  const VehicleDatas::Vehicle driven = id ? VehicleDatas::Ins().Of(id) : nullptr;
  const VehicleDatas::Vehicle shown = driven ? driven : SelectedVehicle::Ins().Get();
  UpdateLabel("VehicleName", Format(L("ID_UsedVehicle_Name"), driven ? L(driven->VehicleData()->name) : "–"));
  if (!shown) return;
  constexpr PreviewController::Size kView{1584, 990};
  constexpr float kPart = 0.5f, kHigher = 0.06f;  // share of that which is shown; the vehicle is above its centre
  mPreview.CreateVehiclePreview(shown, kView, [](const Ref<DepotVehicle>& vehicle) {
    constexpr float kRound = 180;  // s per turn
    // 360 degrees in 180 s make 2 degrees per second.
    if (const auto camera = DepotCameraFollow::Of(vehicle.get())) camera->SetCameraAutoRotate(360, kRound, {}, true);
  });
  const auto picture = Find<engine::Picture>("VehicleRenderTexture");
  if (!picture) return;
  picture->SetTexture(mPreview.GetTexture());
  // Cuts out half of the width and height: x starts at (1 - 0.5) / 2 = 0.25, and y at 0.25 + 0.06
  // = 0.31, so the part reaches from 0.31 to 0.81.
  picture->part = {(1 - kPart) / 2, (1 - kPart) / 2 + kHigher, kPart, kPart};
}
