/*
 * Takes in the server's answers about signing in. A record replaces the stored one as a whole,
 * while a refusal shows its error and leaves the record as it was.
 */
#include "activities/sign/SignDatas.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

using namespace PROTO_SIGNIN;

namespace {

void ReceiveSignData(const TSM_SIGNIN& record) {
  // Stored before the callback, because its listeners read SignDatas again.
  SignDatas::Ins().signData = record;
  SignDatas::Ins().OnReceiveDepotSignData();
}
void ReceiveSignError(const TSM_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, SM_SIGNIN, Told<ReceiveSignData>},
    {PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, SM_ERROR, Told<ReceiveSignError>},
};

}  // namespace

std::span<const StageMessage> SignMessages() { return kMessages; }
