/*
 * Takes a new name, checks it and asks the server for it. The button and the field's submit both
 * end in OnClickSureBut, while a random name is asked for through mSuggestion and arrives in
 * OnReceiveRoleName.
 */
#include "social/profile/ChangeNameLogic.h"

#include "base/Format.h"
#include "base/Split.h"
#include "core/state/GlobalDatas.h"
#include "engine/ui/controls/input_field.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/social/RenameCard.h"
#include "state/garage/items/ItemManager.h"
#include "state/lobby/LobbyState.h"
#include "state/lobby/PlayerNames.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

void ChangeNameLogic::LoadResource() {
  ClosesWith("CloseButton");
  need("NameInput", mInput);
  if (mInput) mInput->onSubmit += {*this, [this](const std::string&) { OnClickSureBut(); }};
  need("RandomBut").click({*this, [this](const Ref<engine::Node>&) { mSuggestion.AskFor(mInput); }});
  need("SureBut").click(this, &ChangeNameLogic::OnClickSureBut);
  mChanging.Holds(Find<engine::Node>("SureBut"));
}

void ChangeNameLogic::ShowUI(const Param& param) {
  Listen(DepotStageEvent::Events::Ins().OnReceiveRoleName, &ChangeNameLogic::OnReceiveRoleName);
  Screen::ShowUI(param);
  UIBase::UpdateLabel(mInput, "");
}

void ChangeNameLogic::ReloadDatas() {
  UpdateLabel("LimitCharLabel", PlayerNames::LengthLimit());
  UpdateLabel("ChangeNameCardDesc", Format(L("ID_ChangeNameDesc2"), ItemManager::GetItemCount(kRenameCard)));
}

void ChangeNameLogic::OnReceiveRoleName(const std::string& name) { mSuggestion.Fill(name); }

void ChangeNameLogic::OnClickSureBut() {
  // Trimmed before anything else, so that spaces around the name affect neither the check nor the
  // comparison with the present one.
  const std::string name(Trimmed(mInput ? mInput->Value() : ""));
  if (const std::string problem = PlayerNames::Problem(name); !problem.empty())
    return UIHelper::ShowToast({L(problem)});
  if (name == GlobalDatas::Datas().Name) return OnCloseUI(nullptr);  // the player keeps it
  // Comes after the test for an unchanged name, which sends nothing and so needs no card.
  if (!ItemManager::GetItemCount(kRenameCard)) return UIHelper::ShowToast({L("ID_NameChangeCardLack")});
  // The name is noted only if Send returns true, so a request that was not sent leaves the earlier
  // asked name in place.
  if (mChanging.Send(PROTO_ROLE::TCM_CHANGE_ROLENAME{.RoleName = name}))
    DepotStageEvent::State::Ins().mAskedName = name;
}
