#include "social/guild/goods/LegionWelfareSubUI.h"

#include "base/Format.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/controls/toggle.h"
#include "resources/looks/Items.h"
#include "state/garage/items/ObtainItemData.h"
#include "state/social/guild/GuildRequests.h"
#include "ui/UISoundPlayer.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/items/PublicItemUI.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

using namespace PROTO_ARMY_FRAME;

namespace {
// one draw at a time; otherwise all that are left at once
constexpr std::string_view kDrawOne = "PrefsType_CacheDrawTypeIsDrawOne";
bool IsDrawOne() { return GamePrefs::GetBoolValue(kDrawOne, true); }
}  // namespace

class LegionWelfareItem : public Cell<TWelfare> {
public:
  using Cell<TWelfare>::Cell;
  void LoadUI() override { need("Prize", mItem, ItemInput{.click = false}); }
  void ReloadDatas(TWelfare prize) override {
    mTData = prize;
    mItem->Init(ItemData::CreatItemData(prize.ItemID, prize.Count));
  }
  void SetSelect(bool selected) { UpdateActive("bg", selected); }
  void PlayAwardEffect() { UIHelper::PlayParitcle(Find<engine::Node>("AwardEffect"), true); }

private:
  std::shared_ptr<PublicItemUI> mItem;
};

void LegionWelfareSubUI::LoadResource() {
  for (std::size_t i = 0; i < mWelfareItems.size(); ++i) need(Format("WelfareItem{0}", i), mWelfareItems[i]);
  need("DrawPoint", mTurntableAnimation);
  mTurntableAnimation->AnimationOnStopHandler = {this, &LegionWelfareSubUI::OnStopHandler};
  mTurntableAnimation->TargetOnShootHandler = {this, &LegionWelfareSubUI::OnShootHandler};
  mTurntableAnimation->OnRotateHandler = {this, &LegionWelfareSubUI::OnRotateHandler};
  need("DrawButton").click(this, &LegionWelfareSubUI::OnClickDraw);
  need("WelfareScrollView", mLog);
  if (const auto toggle = Find<engine::UIToggle>("Bgchange")) {
    toggle->SetValue(!IsDrawOne());
    toggle->onChange += {*this, [this](const Ref<engine::UIToggle>& changed) {
                           GamePrefs::SetBoolValue(kDrawOne, !changed->Value());
                           UpdateDrawState();
                         }};
  }
}

void LegionWelfareSubUI::ShowUI(const Param& param) {
  LegionDataMod& guild = LegionDataMod::Ins();
  Listen(guild.changed, &LegionWelfareSubUI::ReloadDatas);
  Listen(guild.OnReceiveLegionWelfareResult, &LegionWelfareSubUI::OnReceiveLegionWelfareResult);
  Listen(mDrawing.changed, &LegionWelfareSubUI::OnAnswer);
  Screen::ShowUI(param);
  ResetWheel();
  DepotStageEvent::SendLegionWelfareInfoToServer();
}
// If the player leaves before the pointer has reached all prizes, the main screen shows the others.
void LegionWelfareSubUI::HideUI() {
  ObtainedEarlier::Ins().Add(std::span(mWon).subspan(std::min(mReached, mWon.size())), &TWelfare::ItemID,
                             &TWelfare::Count);
  mAsked = false;
  ResetWheel();
  OnStopHandler();
  Screen::HideUI();
}

// Changes that arrive while the pointer turns are shown when it stops.
void LegionWelfareSubUI::ReloadDatas() {
  UpdateDrawState();
  if (mTurntableAnimation->IsTurning()) return;
  UpdateWelfareItem(LegionDataMod::Ins().Welfare.List);
  ShowLog();
}

void LegionWelfareSubUI::UpdateDrawState() {
  const TSM_WELFARE_INFO& wheel = LegionDataMod::Ins().Welfare;
  const std::uint32_t left = wheel.MaxCount - std::min(wheel.Count, wheel.MaxCount);
  UpdateLabel("DrawNumLabel", Format(L("ID_Legion_Welfare_Draw_Num"), left));
  UpdateActive("Bgchange", wheel.MaxCount > 1);  // a single draw needs no choice
  UpdateLabel("DrawButton", L(left == 0                  ? "ID_Legion_Welfare_Draw_Over"
                              : IsDrawOne() || left == 1 ? "ID_Legion_Welfare_Draw_One"
                                                         : "ID_Legion_Welfare_Draw_All"));
  UIHelper::SetButtonEnabled(Find<engine::Button>("DrawButton"), left > 0);
}

// The pointer rests at the top, and no prize looks won.
void LegionWelfareSubUI::ResetWheel() {
  UISoundPlayer::Stop(UISoundPlayer::SpecialSoundID("福利抽奖动画"));
  mTurntableAnimation->Reset();
  for (const auto& item : mWelfareItems) item->SetSelect(false);
}

void LegionWelfareSubUI::UpdateWelfareItem(const Places& places) {
  mPlaces = places;
  for (std::size_t i = 0; i < mWelfareItems.size(); ++i) {
    mWelfareItems[i]->SetActive(i < mPlaces.size());
    if (i < mPlaces.size()) mWelfareItems[i]->ReloadDatas(mPlaces[i]);
  }
}

// Leaves out the prizes that the pointer hasn't reached yet: the player's last ones in the log. Others may have won
// something since.
void LegionWelfareSubUI::ShowLog() {
  std::vector<WinLog::Win> gifts;
  std::size_t hidden = mTwelfare.size() - mReached;
  for (const TlogWelfare& one : LegionDataMod::Ins().CacheLogWelfare | std::views::reverse)
    if (hidden > 0 && GlobalDatas::Datas().IsSelf(one.RoleID))
      --hidden;
    else
      gifts.push_back({one.RoleID, one.ItemID, one.Count});
  std::ranges::reverse(gifts);
  UpdateActive("NoPrizes", gifts.empty());
  mLog.ShowWins(std::move(gifts), "ID_Legion_Welfare_Get");
}

// ---- a spin of the wheel

void LegionWelfareSubUI::OnClickDraw() {
  if (mTurntableAnimation->IsTurning() || mDrawing.Waits()) return;
  const TSM_WELFARE_INFO& wheel = LegionDataMod::Ins().Welfare;
  if (wheel.Count >= wheel.MaxCount) return UIHelper::ShowToast({L("ID_Legion_Toast_Welfare_Draw_Over_Des")});
  ObtainBatch::Ins().IsShowObtainItem = false;  // the wheel itself shows the prizes
  mAsked = true;
  ++mSpins;
  UpdateWelfareItem(wheel.List);  // as the last draw has left it
  mTurntableAnimation->StartAnimationByProportion(IsDrawOne() ? 1 : 0.5f);
  UIHelper::PlayParticles(Find<engine::Node>("PointEffect"), true);
  SoundReplace::PlayUISound("福利抽奖动画");
  mDrawing.Around([&] { DepotStageEvent::SendLegionWelfareRandomToServer(!IsDrawOne()); });
}

// OnReceiveLegionWelfareResult has handled a successful answer before. Otherwise the request has failed, and the wheel
// stops.
void LegionWelfareSubUI::OnAnswer() {
  if (mDrawing.Waits() || !std::exchange(mAsked, false)) return;
  ResetWheel();
  OnStopHandler();
}

// Each prize changes the wheel, so the next one is looked up in the arrangement that the previous draw has left.
void LegionWelfareSubUI::OnReceiveLegionWelfareResult(const TSM_WELFARE_RESULT& result, bool& shown) {
  if (!std::exchange(mAsked, false)) return;  // another page was open in the meantime
  std::vector<TurntablTargetParameter> targets;
  mTwelfare.clear();
  mWon.clear();
  mReached = 0;
  const Places* places = &mPlaces;
  for (const TWelfareList& drawn : result.List) {
    const auto place = std::size_t(std::ranges::find(*places, drawn.ID, &TWelfare::ID) - places->begin());
    if (place < std::min(places->size(), mWelfareItems.size())) {
      targets.push_back({mTurntableAnimation->GetAngle(mWelfareItems[place]->GetItemObj()), int(place)});
      mTwelfare.push_back(drawn.NextList);
      mWon.push_back((*places)[place]);
    }
    if (!drawn.NextList.empty()) places = &drawn.NextList;  // otherwise the wheel stays as it is
  }
  shown = !targets.empty();  // a window shows prizes that this wheel doesn't have
  if (shown) return mTurntableAnimation->Stop(std::move(targets));
  ResetWheel();
  OnStopHandler();
}

void LegionWelfareSubUI::OnShootHandler(const TurntablTargetParameter& target) {
  constexpr double kLooksAt = 0.8;  // s until the wheel shows its next arrangement
  const auto place = std::size_t(target.ItemIndex);
  if (place >= mPlaces.size() || mReached >= mTwelfare.size()) return;
  UIHelper::ShowToast({UICommonUtil::GetItemName(mPlaces[place].ItemID, mPlaces[place].Count)});
  SoundReplace::PlayUISound("福利抽奖获得");
  mWelfareItems[place]->PlayAwardEffect();
  const std::size_t reached = mReached++;
  ShowLog();
  if (mReached == mTwelfare.size()) return;  // the last prize stays visible
  After(kLooksAt, [this, reached, spin = mSpins] {
    if (spin == mSpins && reached < mTwelfare.size() && !mTwelfare[reached].empty())
      UpdateWelfareItem(mTwelfare[reached]);
  });
}

void LegionWelfareSubUI::OnStopHandler() {
  ObtainBatch::Ins().IsShowObtainItem = true;
  mTwelfare.clear();
  mWon.clear();
  mReached = 0;
  UIHelper::PlayParticles(Find<engine::Node>("PointEffect"), false);
  ShowLog();
}

// Highlights the prize that the pointer points at.
void LegionWelfareSubUI::OnRotateHandler(float angle) {
  constexpr float kHalf = 12;  // degrees on each side of the pointer
  for (const auto& item : mWelfareItems)
    item->SetSelect(std::abs(std::remainder(angle - mTurntableAnimation->GetAngle(item->GetItemObj()), 360.f)) <=
                    kHalf);
}
