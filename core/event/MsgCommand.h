#pragma once

#include <cstdint>

// Command types of local events; those of the protocol are below 256.
enum class MsgCmdType : std::uint32_t {
  MsgType_Client_Flag = 10000,
  MsgType_UI,
  MsgType_Scene,
  MsgType_Arena,
  MsgType_Arean_Guide,  // tutorial battle
  MsgType_Fun_Guide,    // function guide
};
using enum MsgCmdType;

// Commands of local events: one numbering for all types.
enum class MsgCommand : std::uint32_t {
  MsgCmd_Scene_Load,
  MsgCmd_Scene_Progress,  // float: 0 … 1
  MsgCmd_Scene_Finished,  // text: the scene's name
  MsgCmd_Scene_Failded,
  MsgCmd_Scene_Res_PreLoadProgress,
  MsgCmd_Arena_PC_ChangeControlMode,
  MsgCmd_Arena_ChangeControlMode,
  MsgCmd_Arena_ChangeCamKickoffMode,
  MsgCmd_Arena_LocalPlayer_Die,
  MsgCmd_Arean_Receive_Server_Voice,
  MsgCmd_Arean_Step_Update,
  MsgCmd_Arean_ClickSkill,
  MsgCmd_Arean_ClicKickoff,
  MsgCmd_Arean_ChangeSkill,
  MsgCmd_Arean_BulletDestory,
  MsgCmd_Aeran_Guide_End,
  MsgCmd_Aeran_Guide_NetSession_Disconnect,
  MsgCmd_Fun_Step_Update,   // number: the guide step
  MsgCmd_UI_Push_Finisded,  // the screen now on top
  MsgCmd_UI_Pop_Finisded,
};
using enum MsgCommand;
