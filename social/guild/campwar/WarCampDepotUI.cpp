/*
 * Keeps the hall's board in step with the camp war. Twice a second ReloadDatas derives one stage
 * from the phase, the player's camp and the points, and everything on the board follows from it.
 * The stage is also the number of the picture, and mShown remembers the last one so that the
 * picture and particles are touched only when it changes. While the points matter and the board
 * can be seen, OnUpdate also asks the server for them every ten seconds.
 */
#include "social/guild/campwar/WarCampDepotUI.h"

#include "base/Format.h"
#include "engine/engine.h"
#include "lobby/main/MainEntrances.h"
#include "resources/GamePathHelper.h"
#include "rules/social/CampRules.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/binding.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/offers/Countdown.h"

class DepotMainUILogic;
class VehicleUpgradeUILogic;

namespace {

WarCampDepotUI::Stage StageOf(const CampDatas& camps) {
  switch (CampDatas::PhaseNow()) {
    case CampDatas::Phase::Announced: return WarCampDepotUI::Announced;
    case CampDatas::Phase::Running:
      // For members the leading camp's number becomes the stage itself: if camp 3 leads, the stage
      // is 3 and the picture tp_zy_rkbg3. The number has to be 1 to 3, since 0 would mean Closed
      // and 4 Over.
      return camps.mSelfCampID ? WarCampDepotUI::Stage(LeadingCamp(camps.mCampIntegrals)) : WarCampDepotUI::CanJoin;
    case CampDatas::Phase::Over: return WarCampDepotUI::Over;
    default: return WarCampDepotUI::Closed;
  }
}

}  // namespace

void WarCampDepotUI::OnStart() {
  Hang("SceneCamp", "CampBG");
  // Hidden only until the first OnUpdate: mLooksAgain starts at 0, so that frame already calls
  // ReloadDatas.
  UISetters::UpdateActive(mBoard, false);
}

void WarCampDepotUI::ReloadDatas() {
  const CampDatas& camps = CampDatas::Ins();
  const bool open = FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::Camp1));
  // While the function is locked the stage is Closed whatever the phase, which also stops the
  // questions and taps in OnUpdate.
  mActivityStage = open ? StageOf(camps) : Closed;
  // In the garage the camera flies around the vehicle, and the board would be in its way.
  const bool garage = UISubsystem::IsVisible<VehicleUpgradeUILogic>();
  const bool shown = mActivityStage != Closed && !garage && !IsCovered() && !IsBehindButtons();
  UISetters::UpdateActive(mBoard, shown);
  // This object in the hall depends on the stage alone, so it stays when the board makes way for
  // the garage or another screen.
  UISetters::UpdateActive(engine::Find("Level/Static/dianshi01"), mActivityStage != Closed);
  if (!shown) return;

  const std::uint32_t best = SoleLeader(camps.mCampIntegrals);
  const std::string what = mActivityStage == Announced ? L("ID_Camp_BeforeStart")
                           : mActivityStage == CanJoin ? L("ID_Camp_Started")
                           : mActivityStage == Over    ? camps.Standing("ID_Camp_Won", "ID_Camp_Draw")
                                                       : camps.Standing("ID_Camp_Lead", "ID_Camp_Level");
  const auto say = [this](std::string_view label, const std::string& text) {
    UISetters::UpdateLabel(UIBinding::GetUIComponet<engine::Label>(mBoard, label), text);
  };
  say("CampDes", what);
  const auto emblem = UIBinding::GetUIComponet<engine::Picture>(mBoard, "Emblem");
  // Stages up to Over are 1 to 3 and 4, so Announced (5) and CanJoin (6) have no emblem. Neither
  // has a war without a sole leader, where best is 0.
  UIHelper::UpdateTexture(emblem, CampDatas::Emblem(best), mActivityStage <= Over && best);
  say("CampStagetTime", mActivityStage == CanJoin
                            ? L("ID_Camp_OnClickJoin")
                            : Countdown::TextOf(CampDatas::EndOfPhase() - GlobalDatas::Datas().CurServerTime()));
  // From here on only a new stage matters. When the lead passes from camp 2 to camp 3, the
  // exchange returns 2 and stores 3, and picture 3 is loaded. mShown starts at 0, which no visible
  // stage has, so the first showing always loads one.
  if (std::exchange(mShown, mActivityStage) == mActivityStage) return;
  UIHelper::UpdateTexture(mPicture, GamePathHelper::GetVehicleTexturePath(Format("tp_zy_rkbg{0}", mShown)));
  UIHelper::PlayParticles(UIBinding::GetUIGameObject(mBoard, "razi_ui_WarCampFrame_changjing"),
                          mActivityStage == CanJoin);
}

void WarCampDepotUI::OnUpdate() {
  constexpr float kLooksEvery = 0.5f, kAsksEvery = 10;
  const float passed = float(engine::Time().delta);
  if ((mLooksAgain -= passed) <= 0) {
    mLooksAgain = kLooksEvery;
    ReloadDatas();
  }
  const bool onTop = UISubsystem::IsTop<DepotMainUILogic>();
  const bool seen = onTop || (mBoard && mBoard->ActiveSelf());  // also behind some screens, such as a team's room
  const bool moves = seen && mActivityStage != Closed && mActivityStage <= Over;
  // The subtraction is skipped while moves is false, so an unseen board neither asks nor counts
  // down, and goes on later with the seconds that were left.
  if (moves && (mAsksAgain -= passed) <= 0) {
    mAsksAgain = kAsksEvery;
    DepotStageEvent::SendToServerCampIntegralRef();
  }
  // Taps count only while the hall is the top screen. Otherwise a tap meant for a screen above
  // could open the war.
  if (onTop && mActivityStage != Closed && IsTapped()) MainEntrances::Open("CampWarButton");
}
