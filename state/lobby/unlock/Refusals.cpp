#include "state/lobby/unlock/Refusals.h"

#include "base/Format.h"
#include "core/Services.h"
#include "protocol/PROTO_ERROR.h"
#include "resources/looks/Players.h"
#include "rules/lobby/Errors.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <iterator>

bool UICommon::FunctionUnlockPrompt(std::int32_t functionId) {
  if (FunctionUnlockManager::QueryFunctionUnlockState(functionId)) return true;
  ShowLevelLimitToast(functionId, L(Format("ID_SourceName_{0}", functionId)));
  return false;
}

std::string UICommon::LevelLimitText(std::int32_t functionType, const std::string& unlockTitle) {
  const StdFunctionOpen* row = GetMetaData<StdFunctionOpen>(functionType);
  return row ? UICommonUtil::UnlocksAtRank(unlockTitle, row->level) : "";
}
void UICommon::ShowLevelLimitToast(std::int32_t functionType, const std::string& unlockTitle) {
  if (const std::string text = LevelLimitText(functionType, unlockTitle); !text.empty()) Services::Ins().Toast(text);
}

// Numbers of other servers that say the same as one of ours.
struct SameText {
  std::uint32_t code, text;
};
static constexpr SameText kSameText[] = {
    {PROTO_ERROR::eRoom_Camp_TokenErr, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_RoleAbstractNonExistent, PROTO_ERROR::eRoom_Friend_IDInvalid},
    {PROTO_ERROR::eRoom_CampManeuverNotEnough, eRoom_ItemNotEnough},
    {PROTO_ERROR::eRoom_ActivityOPPO_stdNonExistent, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_ActivityOPPO_ID_ERR, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_ActivityTopOn_stdNonExistent, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_ActivityTopOn_MaxCount, eRoom_TooMuch},
    {PROTO_ERROR::eRoom_Pageant_RewardID_ERR, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_Pageant_Getted_ERR, eSign_NotNow},
    {PROTO_ERROR::eRoom_Pageant_Score_ERR, eRoom_ItemNotEnough},
    {PROTO_ERROR::eRoom_Pageant_Exp_StdID_ERR, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_Pageant_Max_Count_ERR, eRoom_TooMuch},
    {PROTO_ERROR::eRoom_SnatchTreasure_StdID_ERR, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_SnatchTreasure_Money_ERR, eRoom_GoldNotEnough},
    {PROTO_ERROR::eRoom_SnatchTreasure_BuyCount_ERR, eRoom_TooMuch},
    {PROTO_ERROR::eRoom_SnatchTreasure_Reward_Getted, eSign_NotNow},
    {PROTO_ERROR::eRoom_SnatchTreasure_activity_closed, PROTO_ERROR::eTeam_TaskVehicle_ActivityNotOpen},
    {PROTO_ERROR::eRoom_ActivityVIVO_VIPErr, PROTO_ERROR::eRoom_ActivityOPPO_VIPErr},
    {PROTO_ERROR::eRoom_ActivityVIVO_Reward, eSign_NotNow},
    {PROTO_ERROR::eRoom_ActivityVIVO_stdNonExistent, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_ActivityVIVO_ID_ERR, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_SnatchTreasure_ActivityData_Err, PROTO_ERROR::eTeam_TaskVehicle_ActivityNotOpen},
    {PROTO_ERROR::eAbstract_Query_NameID_No, PROTO_ERROR::eRoom_Friend_IDInvalid},
    {PROTO_ERROR::eTeam_TaskVehicle_GiftTimeError, eRoom_NotForSale},
    {PROTO_ERROR::eTeam_TaskVehicle_GroupIDError, PROTO_ERROR::eTeam_TaskVehicle_ActivityNotOpen},
    {PROTO_ERROR::eTeam_TaskVehicle_GiftCantBuy, eRoom_NotForSale},
    {PROTO_ERROR::eRoom_MEMBER_CAN_NOT_FRIEND, PROTO_ERROR::eRoom_Friend_Refuse},
    {PROTO_ERROR::eRoom_FunctionClosed, eRoom_Closed},
};

std::string UICommon::TextOfRefusal(std::uint32_t code) {
  std::string id = std::to_string(code);
  if (HasText(id)) return L(id);
  constexpr std::uint32_t kClosed = PROTO_ERROR::eRoom_FunctionClosed, kFunctions = 1000;
  if (code > kClosed && code < kClosed + kFunctions) {
    const std::uint32_t function = code - kClosed;
    const std::string text = LevelLimitText(std::int32_t(function), L(Format("ID_SourceName_{0}", function)));
    if (!text.empty()) return text;
  }
  if (const auto same = std::ranges::find(kSameText, code, &SameText::code); same != std::end(kSameText))
    id = std::to_string(same->text);
  return TextOr(id, Format(L("ID_ServerRefused"), code));
}
