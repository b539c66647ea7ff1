// The console command "Cheat", which sends a cheat to the server: "Cheat give 2001 500". "Wear" is local, and only
// changes the display.
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"
#include "core/stage/IStageEventProcessor.h"
#include "engine/log.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/stage/DepotStageEvent.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_GM.h"
#include "ui/UISubsystem.h"

#include <sstream>

class PaintUILogic;

// Does nothing without a console. Both handlers capture nothing, so they don't depend on anything
// that ends with this call.
void DepotStageEvent::RegisterCheatCommand() {
  auto* console = GameManager::GetSubsystem<ConsoleSubSystem>();
  if (!console) return;
  console->RegisterCommand("Cheat", "WORDS: asks the server for a cheat", [](const std::string& words) {
    // Sent whole and unparsed; the reply comes back separately, through the handler in
    // CheatMessages.
    NetSubsystem::Send(PROTO_GM::TCM_GM{.TextContent = words});
  });
  console->RegisterCommand("Wear",
                           "ID ID …: shows the vehicle in the hall in these paints; without any, opens a list of all",
                           [](const std::string& ids) {
                             std::vector<std::uint32_t> paints;
                             std::istringstream words(ids);
                             // Stops at the first word that isn't a number fitting 32 bits: "12 34
                             // x 56" gives 12 and 34, while "x 12" gives none and so opens the
                             // list.
                             for (std::uint32_t id; words >> id;) paints.push_back(id);
                             if (paints.empty())
                               UISubsystem::PushUIPlugin<PaintUILogic>();
                             else
                               DepotVehicleDatas::Ins().TryOn(paints);
                           });
}

std::span<const StageMessage> CheatMessages() {
  // Static because the returned span only refers to the array, which must outlive this call.
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_GM, PROTO_GM::SM_GM,
       [](const PROTO_GM::TSM_GM& answer) { engine::LogMessage("The server: {0}", answer.TextContent); }}};
  return kMessages;
}
