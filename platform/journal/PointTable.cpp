/*
 * Holds the known analytics points and lays out the values that are recorded with them. The
 * constructor fills the table from three sources, the file, the guide steps and kBuiltIn, and the
 * first to claim a name or key keeps it. GamePointManager then asks GetID for the key of a name
 * and GetData for the point, and fills an EventData. Its GetExParam finds the layout for the
 * point's ID in kLayouts and lets ValueOf fetch each value.
 */
#include "platform/journal/PointTable.h"

#include "base/Archive.h"
#include "base/Guard.h"
#include "base/Number.h"
#include "base/PackedText.h"
#include "base/Split.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "core/util/AssetLoads.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <optional>

namespace {

// Shared by all guide steps, which differ in their child number; it also selects their layout
// below.
constexpr std::int32_t kGuide = 30023;

// Added last, so a point of the file with the same name or key takes precedence. Callers pass
// these names literally: "上传版本号", sent by PlayerReports, leads to 30028 here, whose layout
// "version=p" records the whole parameter.
constexpr struct {
  std::int32_t id, child;
  const char* name;
} kBuiltIn[] = {
    {20013, 0, "闪屏后首页面"},
    {20014, 0, "账号登录成功后首页面"},
    {30026, 2601, "CDN_下载开始"},
    {30026, 2602, "CDN_下载完成"},
    {30026, 2603, "CDN_下载失败"},
    {30026, 2604, "CDN_检查更新失败"},
    {30026, 2605, "CDN_获取清单文件失败"},
    {30026, 2606, "WebRequestError"},
    {30026, 2607, "CDN_执行完毕"},
    {30027, 0, "拍脸图点击"},
    {30028, 0, "上传版本号"},
    {30024, 2410, "CDN初始化"},
    {30024, 2411, "战场引导load开始"},
    {30024, 2412, "战场引导load结束"},
    {30024, 2413, "预加载引导资源"},
    {30024, 2414, "播放cg1开始"},
    {30024, 2415, "播放cg1结束"},
    {30024, 2416, "点击引导跳过"},
    {30024, 2417, "引导完成播放CG2开始"},
    {30024, 2418, "战场引导完成准备前往登录界面"},
    {30024, 2419, "战场引导完成登录场景加载完成"},
    {30024, 2420, "战场引导完成达到登录界面成功"},
    {30024, 2421, "战场引导完成达到登录界面成功SDK登录成功"},
    {30024, 2422, "战场引导完成达到登录界面成功SDK登录异常"},
    {30024, 2423, "战场引导完成达到登录界面成功-开始播放登录视频"},
    {30024, 2424, "战场引导完成达到登录界面成功-播放登录视频完成"},
    {30029, 0, "上报渠道返回串"},
    {30030, 0, "上报平均帧率"},
    {30040, 0, "点击事件"},
    {30050, 5001, "进入登录UI"},
    {30050, 5002, "登录GC播放完成"},
    {30050, 5003, "调用SDK登录"},
    {30050, 5004, "SDK登陆成功"},
    {30050, 5005, "SDK登录失败"},
    {30050, 5006, "获取服务器列表"},
    {30050, 5007, "获取服务器列表成功"},
    {30050, 5008, "获取服务器列表失败"},
    {30050, 5009, "点击进入游戏"},
    {30050, 5011, "获取网关成功"},
    {30050, 5012, "获取网关失败"},
    {30050, 5013, "SDK初始化成功"},
    {30050, 5014, "SDK初始化失败"},
    {30050, 5015, "SDK登陆后检测初始化失败"},
    {30060, 0, "战场语音使用"},
    {30070, 0, "SDK登陆结果"},
    {30080, 0, "首页公告请求结果"},
    {30090, 0, "战场举手确认"},
    {30100, 0, "战斗开始举手"},
    {30110, 0, "战场协议处理耗时"},
    {30130, 0, "OpenglVersion"},
    {30140, 0, "SocketError"},
};

// The values of each event: a name, and after "=" the source of the value. 1 to 9: that part of the caller's parameter;
// p: the whole parameter; c: the point's own number; d: its duration; t: its time; l: the player's rank; s: seconds
// since the start; j, k: options; m: the battle's map, 0 elsewhere; 0: the number 0.
constexpr struct {
  // Compared with the ID of a point, not with its child number, so all children of 30050 share one
  // layout.
  std::int32_t id;
  std::string_view values;
} kLayouts[] = {
    {30006, "step_id=c"},
    {30008, "step_id=c"},
    {30009, "step_id=c"},
    {30010, "step_id=c"},
    {30011, "step_id=c"},
    {30020, "step_id=c"},
    {30021, "step_id=c"},
    {30024, "step_id=c"},
    {20002, "update_id=c update_state=p duration_time=d"},
    {20003, "login_state=1"},
    {20004, "sl_server_id=1 service_state=2"},
    {20005, "sl_server_id=1 waiting_state=2"},
    {20006, "creat_role_state=1 creat_fail_reason=2"},
    {20007, "role_login_state=1 role_login_reason=2"},
    {20008, "role_name=1 role_level=2 vip_level=3 phy_balance=4 currency_info=5"},
    {20009, "duration_time=s"},
    {20010, "taskid=1 get_award_state=2"},
    {20011, "product_id=1 product_type=2 order_create_time=3 game_order_id=4"},
    {30001, "map_id=m scene_name=p duration_time=d"},
    {30002, "button_id=c"},
    {30003, "frame_id=c duration_time=d"},
    {30005, "control_id=c joystick_mode=j camera_kickoff=k"},
    {30012, "tesk_id=p"},
    {30014, "step_id=c peaked_id=p"},
    {30019, "vehicle_id=p"},
    {kGuide, "guide_id=c guide_num=0 duration_time=d"},
    {30025, "customException=p"},
    {30026, "CustomUpdateParam=p"},
    {30027, "NoticeLine=p"},
    {30028, "version=p"},
    {30029, "channelMsg=p"},
    {30030, "level_name=1 current_quality=2 average_fps=3 cpu_info=4"},
    {30040, "button_path=p onclick_time=t role_level=l"},
    {30050, "step_id=c param=p"},
    {30070, "Result=1 Msg=2"},
    {30080, "Result=1 Url=2 Agrs=3"},
    {30090,
     "Guid=1 SceneName=2 LockStepTurnId=3 WaitingForStep=4 PlayerName=5 GameTurn=6 Msg=7 SendNoActionCount=8 "
     "ReceiveNoActionCount=9"},
    {30100, "Guid=1 SceneName=2 LockStepTurnId=3 PlayerName=4 GameTurn=5"},
    {30110, "Guid=1 SceneName=2 PlayerName=3 GameTurn=4 ReceiveToProcess=5 ProcessTime=6 ProtType=7"},
    {30130, "OpenglVersion=1 ApkVersion=2 DeviceName=3"},
    {30140, "socket_type=1 error_msg=2"},
};

// Empty for a part that is missing in the caller's parameter.
std::optional<std::string> ValueOf(const EventData& event, char source) {
  switch (source) {
    case 'p': return event.Param1;
    case 'c': return std::to_string(event.point->ChildID);
    case 'd': return std::to_string(event.duration_time);
    case 't': return std::to_string(event.event_time);
    case 'l': return event.level;
    case 's': return std::to_string(GameManager::RealtimeSinceStartup());
    case 'j': return GameSetting::AutoManualControl() ? "1" : "0";
    case 'k': return GameSetting::RightCameraKickoff() ? "1" : "0";
    case 'm':
      return std::to_string(StageSubsystem::CurStateType() == StageType_Arena ? ArenaMatch::Ins().ClientMapId : 0);
    case '0': return "0";
    default: break;
  }
  // With no parameter there are no parts, so every numbered source is missing.
  if (event.Param1.empty()) return {};
  std::optional<std::string> found;
  // Counts down to the wanted part: for "12|1", source '2' starts at 2, reaches 0 at the second
  // part and finds "1". Source '3' ends at 1 and finds nothing.
  int part = source - '0';
  ForEachPart(event.Param1, "|", [&](std::string_view text) {
    if (--part == 0) found = text;
  });
  return found;
}

}  // namespace

PointTable::PointTable() {
  // Without the file, the guide steps and built-in points still make a usable table. Read adds
  // points one by one, so those ahead of a damaged spot are already in it.
  if (const auto file = AssetLoads::Load<engine::TextAsset>("Datas/GamePoint"))
    Guard("The table of points is damaged", [&] { Read(AsBytes(file->text)); });
  AddGuideSteps();
  for (const auto& point : kBuiltIn) Add({point.id, point.child, 0, point.name});
}

void PointTable::Read(ByteView packed) {
  const Bytes file = GameUtil::GUnzipMemory({packed.begin(), packed.end()});
  std::size_t offset = 0;
  // The unpacked file starts with the number of points; four packed texts follow for each.
  for (std::int32_t left = ByteUtil::BytesToInt(file, offset); left > 0; --left) {
    // Every call moves offset on, so the calls below must keep the order of the file. A text that
    // isn't a number gives 0.
    const auto number = [&] {
      return ReadNumber<std::int32_t>(Trimmed(ByteUtil::ReadPackedText(file, offset))).value_or(0);
    };
    GamePointChunk chunk;
    chunk.ID = number();
    chunk.ChildID = number();
    chunk.PosId = number();
    chunk.Name = ByteUtil::ReadPackedText(file, offset);
    // A point without a positive ID is left out only after all its texts have been read, so that
    // the next one starts at the right place.
    if (chunk.ID > 0) Add(std::move(chunk));
  }
}

void PointTable::Add(GamePointChunk chunk) {
  const std::int32_t key = chunk.Key();
  // try_emplace keeps an existing entry, which gives earlier sources their precedence. The name
  // has to be copied here, before the next line moves the chunk away. Guide steps share one name,
  // so looking that up can lead to only one of them; the others are reached by key.
  contentToID_.try_emplace(chunk.Name, key);
  idToData_.try_emplace(key, std::move(chunk));
}

// Those of the tutorial battle (ArenaGuideManage), then the lobby's. Each step ends the previous one. Callers use ten
// times the number of the step.
void PointTable::AddGuideSteps() {
  // Gives 300030 for the drive-in, then 300100, 300110 and so on up to 300400.
  constexpr std::int32_t kDriveIn = 30003, kFirst = 30010, kLast = 30040;
  std::vector<std::int32_t> steps{kDriveIn * 10};
  for (std::int32_t step = kFirst; step <= kLast; ++step) steps.push_back(step * 10);
  for (const StdFunctionGuideStep& row : GetMetaDataMap<StdFunctionGuideStep>())
    steps.push_back(std::int32_t(row.id) * 10);
  // Each step takes the next higher number as its successor, which works only in ascending order,
  // and the rows of the table may come in another one.
  std::ranges::sort(steps);
  // The successor becomes PosId, under which GamePointManager stores the start time. If no row
  // lies between them, 300030 stores its time under 300100, and the event 300100 then gets the
  // time since as its duration. The last step has 0 and starts no measurement.
  for (std::size_t i = 0; i < steps.size(); ++i)
    Add({kGuide, steps[i], i + 1 < steps.size() ? steps[i + 1] : 0, L("新手引导")});
}

// An unknown name gives 0. ExecutionEvent passes that on to GetData and drops the event if no
// point is found.
std::int32_t PointTable::GetID(std::string_view name) const {
  const auto found = contentToID_.find(name);
  return found == contentToID_.end() ? 0 : found->second;
}
// The pointer leads into this table, so it must not be kept beyond GamePointManager::Forget, which
// destroys the table.
const GamePointChunk* PointTable::GetData(std::int32_t key) const {
  const auto found = idToData_.find(key);
  return found == idToData_.end() ? nullptr : &found->second;
}

Journal::Values EventData::GetExParam() const {
  Journal::Values values;
  const auto* layout = std::ranges::find(kLayouts, point->ID, [](const auto& row) { return row.id; });
  // A point without a layout is still recorded, just without values of its own.
  if (layout == std::end(kLayouts)) return values;
  // Cleared at the first missing value, after which all later ones are left out too, even those
  // that don't come from the parameter. For 20008, the parameter "Ann|5" gives role_name and
  // role_level, and nothing from vip_level on.
  bool whole = true;
  ForEachPart(layout->values, " ", [&](std::string_view one) {
    // The source is the single character after "=", so a layout can't address a part beyond 9.
    const std::size_t sign = one.find('=');
    auto value = whole ? ValueOf(*this, one[sign + 1]) : std::nullopt;
    whole = value.has_value();
    if (whole) values.emplace_back(one.substr(0, sign), std::move(*value));
  });
  return values;
}
