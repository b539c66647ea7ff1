/*
 * Stores the server's messages about signing in and the New Year presents in SignDatas and
 * NewYearDatas, and shows refusals to the player. Sign-in data arrives as a whole record, while
 * New Year tasks come as a full list or as single updates.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASK.h"
#include "state/activities/sign/NewYearDatas.h"
#include "state/activities/sign/SignDatas.h"

using namespace PROTO_SIGNIN;

namespace {

void ReceiveSignData(const TSM_SIGNIN& record) {
  // The record is replaced before the event, so that listeners which ask SignDatas get the new
  // days and awards.
  SignDatas::Ins().signData = record;
  SignDatas::Ins().OnReceiveDepotSignData();
}
void ReceiveSignError(const TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

constexpr StageMessage kMessages[] = {
    {PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, SM_SIGNIN, HandledBy<ReceiveSignData>},
    {PROTO_CMD_TYPE::CMD_TYPE_SIGNIN, SM_ERROR, HandledBy<ReceiveSignError>},
    {PROTO_CMD_TYPE::CMD_TYPE_TASK, PROTO_TASK::SM_TASKNEWYEAR_LIST,
     [](const PROTO_TASK::TSM_TASKNEWYEAR_LIST& message) { NewYearDatas::Ins().tasks.Replace(message.task); }},
    {PROTO_CMD_TYPE::CMD_TYPE_TASK, PROTO_TASK::SM_TASKNEWYEAR_UPDATE,
     [](const PROTO_TASK::TSM_TASKNEWYEAR_UPDATE& message) { NewYearDatas::Ins().tasks.Update(*message.task); }},
    {PROTO_CMD_TYPE::CMD_TYPE_TASK, PROTO_TASK::SM_TASKNEWYEAR_ERROR,
     [](const PROTO_TASK::TSM_TASK_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
};

}  // namespace

std::span<const StageMessage> SignMessages() { return kMessages; }
