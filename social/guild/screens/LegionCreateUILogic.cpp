#include "social/guild/screens/LegionCreateUILogic.h"

#include "base/Format.h"
#include "base/MergeBy.h"
#include "base/Number.h"
#include "core/util/AskAgain.h"
#include "engine/ui/controls/input_field.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "social/guild/screens/LegionCreatePanelUI.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/mail/MailDatas.h"
#include "state/social/people/OtherRoles.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

class LegionMainUILogic;

using namespace PROTO_ARMY_FRAME;

namespace {

// The conditions to join, each on its own line.
std::string Conditions(const TArmyInfo& guild) {
  std::string all;
  if (guild.JoinLevel > 1)
    all = Format(L("ID_Legion_From_Rank"), guild.JoinLevel) + "\n" + UICommonUtil::GetMilitaryRankName(guild.JoinLevel);
  if (guild.JoinVip > 0) all += (all.empty() ? "" : "\n") + Format(L("ID_VipNeeds"), guild.JoinVip);
  return all.empty() ? L("ID_Legion_NoLimit") : all;
}

}  // namespace

class LegionApplyItem : public Cell<TArmyInfo> {
public:
  using Cell<TArmyInfo>::Cell;
  void LoadUI() override {
    need("ApplyButton").click({*this, [this](const Ref<engine::Node>&) { onApply(mTData.ID); }});
  }
  void Show(const TArmyInfo& guild, const std::string& leader, bool applied) {
    mTData = guild;
    UpdateLabel("LevelLabel", std::to_string(guild.Level));
    UpdateLabel("Name", guild.Name);
    UpdateLabel("ManifestoContent",
                guild.Manifesto.empty() ? L("ID_Legion_Manifesto_Default_Content") : std::string(guild.Manifesto));
    UpdateLabel("LeaderName", Format(L("ID_Tip_Value"), L("ID_Legion_Leader_Title"), leader));
    UpdateLabel("PlayerNum", Format("{0}/{1}", guild.Member, guild.MemberMax));
    UpdateLabel("RankLevel", std::to_string(guild.Rank));
    UpdateTexture("RankBg",
                  GamePathHelper::GetVehicleTexturePath(UICommonUtil::GetLegionRankFlagTexture(guild.Rank, false)));
    UpdateLabel("MilitaryName", Conditions(guild));
    UpdateTexture("RankSign", UICommonUtil::MilitaryRankPicture(guild.JoinLevel));  // shows it, too
    UpdateActive("RankSign", guild.JoinLevel > 1);
    const Ref<engine::Button> button = Find<engine::Button>("ApplyButton");
    UIBinding::UpdateLabel(button, L(applied ? "ID_Legion_Applyed" : "ID_Legion_Apply"));
    UpdateEnabled(button, !applied);
  }
  Callback<void(const std::string& guild)> onApply;
};

void LegionCreateUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  mList.OnNew([this](LegionApplyItem& row) { row.onApply = {this, &LegionCreateUILogic::OnClickApply}; });
  need("LegionWrap", mList);
  need("FindButton").click(this, &LegionCreateUILogic::OnClickFindBut);
  need("CancelFindButton").click(this, &LegionCreateUILogic::OnClickCancelBut);
  need("OneKeyApplyButton").click(this, &LegionCreateUILogic::OnClickOneKeyApplyLegion);
  need("CreateButton").click(this, &LegionCreateUILogic::OnClickCreateLegion);
  MakeButtons();
}

void LegionCreateUILogic::ShowUI(const Param& param) {
  LegionDataMod& guild = LegionDataMod::Ins();
  if (IsCovered() && guild.Exist()) return OnReceiveLegionId();  // accepted while another screen was open
  Listen(guild.OnReceiveLegionId, &LegionCreateUILogic::OnReceiveLegionId);
  Listen(guild.OnReceiveLegionList, &LegionCreateUILogic::OnReceiveLegionList);
  Listen(guild.OnReceiveLegionError, &LegionCreateUILogic::OnReceiveLegionError);
  Listen(OtherRoles::Ins().changed, &LegionCreateUILogic::OnPerson);
  Listen(MailDatas::Ins().changed, &LegionCreateUILogic::OnMail);
  if (!IsCovered()) {  // otherwise the player returns to what they have found
    bSearchState = false;
    UIBase::UpdateLabel(Find<engine::InputField>("NameInput"), "");
  }
  mToCome.clear();
  mAsked.clear();
  mApplied.clear();  // some may have been declined
  AskForAll();
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual({PROTO_ITEMPACK::CurrencyType_ArmyMoney});
}

void LegionCreateUILogic::AskForAll() {
  if (DepotStageEvent::SendLegionListToServer(0, 100)) mToCome.push_back(kAll);
}
// Updates the list, since guilds are founded and fill up in the meantime.
void LegionCreateUILogic::EverySecond() {
  if (!IsTimeToAsk(30) || std::ranges::count(mToCome, kFound)) return;
  mToCome.clear();  // an older one was lost
  AskForAll();
}

// The name that they have typed for a guild is still there when they return, for example from buying silver.
void LegionCreateUILogic::HideUI() {
  if (!IsCovered()) PopAllUI();
  Screen::HideUI();
}

void LegionCreateUILogic::ReloadDatas() {
  const std::vector<TArmyInfo>& shown = bSearchState ? mFound : mAll;
  UpdateLabel("NumLabel", Format(L("ID_Legion_Total_Num"), shown.size()));
  UpdateActive("CancelFindButton", bSearchState);
  for (const char* part : {"Tools", "OneKeyApplyButton"})
    UpdateActive(part, !mAll.empty());  // without any guild the player can only found one
  UpdateActive("NoGuild", mCame && mAll.empty());
  mList.Show(
      shown,
      [this](LegionApplyItem& row, const TArmyInfo& guild) {
        row.Show(guild, NameOf(guild.MasterID), mApplied.contains(guild.ID));
      },
      kKeepPlace);
  ShowButtons();
}

// ---- messages of the server

void LegionCreateUILogic::OnReceiveLegionId() {
  if (!LegionDataMod::Ins().Exist()) return;
  mApplied.clear();
  UISubsystem::CloseUI(this);
  UISubsystem::PushUIPlugin<LegionMainUILogic>();
}

// It may say that a guild has declined them, so they can apply there again.
void LegionCreateUILogic::OnMail() {
  mApplied.clear();
  ReloadDatas();
}

void LegionCreateUILogic::OnReceiveLegionList(const TSM_ARMY_LIST& list) {
  if (!mToCome.empty()) {  // otherwise it is another part of the last answer
    mComing = mToCome.front();
    mToCome.pop_front();
    (mComing == kFound ? mFound : mAll).clear();
  }
  for (const TArmyInfo& one : list.List) {
    MergeBy(mComing == kFound ? mFound : mAll, one, &TArmyInfo::ID);
    if (const auto found = std::ranges::find(mFound, one.ID, &TArmyInfo::ID); found != mFound.end())
      *found = one;  // they fill up, too
  }
  mCame |= mComing == kAll;
  bSearchState |= mComing == kFound;
  ReloadDatas();
}

void LegionCreateUILogic::OnReceiveLegionError(std::uint32_t error) {
  constexpr std::uint32_t kApplied = 739, kNoneFound = 4407;
  if (error == kNoneFound || (mAsked.empty() && error != kApplied)) {
    if (const auto search = std::ranges::find(mToCome, kFound); search != mToCome.end()) mToCome.erase(search);
  } else if (!mAsked.empty()) {
    if (error == kApplied)
      mApplied.insert(mAsked.front());
    else
      AskForAll();  // it has filled up, closed or ended since the list came
    mAsked.pop_front();
  }
  ReloadDatas();
}

// ---- searching and applying

void LegionCreateUILogic::AwaitFound() { mToCome.push_back(kFound); }

void LegionCreateUILogic::OnClickFindBut() {
  const auto number = ReadNumber<std::uint32_t>(Find<engine::InputField>("NameInput")->Value());
  if (!number) return UIHelper::ShowToast({L("ID_InputName_corps")});
  if (DepotStageEvent::SendLegionSearchNameId(*number)) AwaitFound();
}
void LegionCreateUILogic::OnClickCancelBut() {
  bSearchState = false;
  UIBase::UpdateLabel(Find<engine::InputField>("NameInput"), "");
  ReloadDatas();
}

void LegionCreateUILogic::OnClickApply(const std::string& guild) {
  if (DepotStageEvent::SendApplyforLegionToServer(guild)) mAsked.push_back(guild);
}
void LegionCreateUILogic::OnClickOneKeyApplyLegion() {
  mAsked.clear();  // the server chooses where to apply
  DepotStageEvent::SendOneKeyApplyforLegionToServer();
}
void LegionCreateUILogic::OnClickCreateLegion() { Open<LegionCreatePanelUI>(); }
