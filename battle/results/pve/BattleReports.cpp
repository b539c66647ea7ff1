/*
 * Shows over the battle how a mission or an endless run has ended. The base class covers the
 * battle from ShowUI to HideUI and leads back to the lobby; the subclasses fill in the content and
 * name their mark for the log. ArenaPveReportUI sets a goal for its bar in ReloadDatas, and
 * OnUpdate moves the bar there. The reports are only read here, not cleared, so the result screens
 * in the lobby still find them.
 */
#include "battle/results/pve/BattleReports.h"

#include "base/Format.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/arena/SpecialBattle.h"
#include "battle/results/pve/MissionMarks.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/TimeText.h"
#include "state/match/pve/PVEDataManager.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

void BattleReportBaseUI::LoadResource() { ClosesWith("BackDepot", &BattleReportBaseUI::OnBackDepotStage); }

void BattleReportBaseUI::ShowUI(const Param& param) {
  cover_.emplace(BattleCover::kStopsAndHides);
  Screen::ShowUI(param);
}
void BattleReportBaseUI::HideUI() {
  cover_.reset();
  Screen::HideUI();
}

void BattleReportBaseUI::OnBackDepotStage() {
  // Appended, so that the marks already in the string remain, and before the stage is left.
  ArenaMatch::Ins().GameEndLogStr += WayOut();
  StageSubsystem::EnterDepotStage();
}

// ---- ArenaPveReportUI: convoys and defences

namespace {

// The first reason that fits wins: the target is dead, then the player's own vehicle is dead with
// no lives left while the clock still runs, and else the time. A dead player whose clock shows 0
// therefore reads that the time was up.
std::string WhyLost() {
  const GameArenaManager* arena = GameArenaManager::Manager();
  const auto isDead = [](const Ref<VehicleBase>& vehicle) { return vehicle && vehicle->IsDie(); };
  if (arena && isDead(arena->GetVehicle(SpecialBattle::Ins().target))) return L("ID_PveLost_Target");
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  const bool inTime = arena && arena->GetGameTime() > 0;  // else the other players have fought on
  // isDead is false for a null vehicle, so the count of lives is only read from an existing one.
  return L(inTime && isDead(own) && own->RelivePveRemainCount == 0 ? "ID_PveLost_Vehicles" : "ID_PveLost_Time");
}

}  // namespace

void ArenaPveReportUI::ReloadDatas() {
  const auto& report = BattleReportDataManager::Ins().PVEReportData;
  if (!report) return;
  UpdateActive("MissionSucess", report->success);
  UpdateActive("MissionFailed", !report->success);
  SoundReplace::PlayUISound(report->success ? "胜利" : "失败");
  // Both start at 0, so the bar fills again on each reload and stays empty if the report has no
  // mission.
  lerpValue_ = progressPercent_ = 0;
  UpdateActive("Reason", !report->success);
  UpdateLabel("Reason", report->success ? "" : WhyLost());
  // Other servers grade lost missions, too.
  UpdateActive("Escort", !report->escort.empty() && (report->success || MarkOf(report->escort.front().star)));
  UpdateActive("Way", !report->escort.empty());
  for (const char* ofTheRoad : {"StartText", "EndText", "TargetIcon"})
    UpdateActive(ofTheRoad, GameArenaManager::IsPveEscortMode());
  if (report->escort.empty()) return;
  const auto& mission = report->escort.front();
  progressPercent_ = float(mission.progress);
  ShowConditions();
  constexpr double kMark = 0.4;  // s
  UpdateActive("StarIcon", false);
  // The star is copied because the report may be gone when the time is up. A star without a mark
  // leaves the icon hidden.
  After(kMark, [this, star = mission.star] {
    if (const char* mark = MarkOf(star)) {
      UpdateSprite("StarIcon", mark);
      UpdateActive("StarIcon", true);
      UICommonUtil::PlayAnimation(Find<engine::Node>("StarIcon"));
      UIHelper::PlayParitcle(Find<engine::Node>(MarkEffectOf(star)), true);
    }
  });
}

void ArenaPveReportUI::ShowConditions() {
  // Reads the report and its first mission unchecked, so call it only after ReloadDatas has made
  // sure of both.
  const auto& report = *BattleReportDataManager::Ins().PVEReportData;
  const auto limits = PVEDataManager::Ins().Purposes();
  for (int i = 1; i <= 3; ++i) {
    const Ref<engine::Node> row = Find<engine::Node>("Condition" + std::to_string(i));
    const auto& purposes = report.escort.front().purpose;
    // A lost mission hides all three rows, and one with two purposes hides the third.
    const bool shown = report.success && std::size_t(i) <= purposes.size();
    UISetters::UpdateActive(row, shown);
    if (!shown) continue;
    const auto& purpose = purposes[std::size_t(i - 1)];
    // Matched by id, since the place in one list says nothing about the other. Without a limit the
    // text stands alone, and the value reached is shown all the same.
    const auto limit = std::ranges::find(limits, purpose.id, [](const auto& one) { return std::uint32_t(one.id); });
    const auto [text, reached] = PurposeText(purpose.id, purpose.p);
    UISetters::UpdateLabel(
        row, "ConditionText",
        limit == limits.end() ? text : Format("{0} {1}", text, PurposeText(purpose.id, limit->p).second));
    UISetters::UpdateLabel(row, "ValueText", reached);
    UISetters::UpdateActive(GetUIGameObject(row, "SucesImage"), purpose.success);
  }
}

// The bar fills up to the progress that was reached.
void ArenaPveReportUI::OnUpdate(float DeltaTime) {
  // Each frame covers a share of the way left: towards 80, with frames of 0.05 s, the bar goes to
  // 8, then to 15.2. The clamp stops a frame longer than half a second from overshooting.
  lerpValue_ += (progressPercent_ - lerpValue_) * std::clamp(2 * DeltaTime, 0.f, 1.f);
  // Rounded, because the bar only creeps up to its goal: 79.6 already reads 80%.
  UpdateLabel("Progress_MissionText", Format("{0}%", int(lerpValue_ + 0.5f)));
  if (const auto bar = Find<engine::Sprite>("ProgressSprite")) {
    bar->fillAmount = lerpValue_ / 100;
    const float width = bar->size.x;
    // Measured from the middle of the bar: at a width of 400, 0% is x = -200, 50% is 0 and 100% is
    // 200.
    Find<engine::Node>("TargetIcon")->SetLocalPosition({width * (lerpValue_ / 100 - 0.5f), 0, 0});
  }
}

// ---- PVEInterminableBattleReportUI: the endless mode

void PVEInterminableBattleReportUI::ReloadDatas() {
  const auto& report = BattleReportDataManager::Ins().EndlessReportData;
  if (!report) return;
  UpdateLabel("ProgressTimeText", Format(L("ID_Challenge_Time_Desc"), "[ffffff]",
                                         GameUtil::FormatTimerToStringClockFixed(report->use_seconds), "[-]"));
  UpdateLabel("ProgressDesText", Format(L("ID_Challenge_Progress_Desc"), "[ffffff]", report->endless_round, "[-]"));
}
