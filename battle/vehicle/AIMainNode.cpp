/*
 * Runs the graph that decides for a vehicle: each update first drops a target that has become
 * hidden, then queues every AIBegin and executes what is active. The place where the target
 * vanished stays in `lost` for the nodes to use. A console command changes nodes of a running
 * graph.
 */
#include "battle/vehicle/AIMainNode.h"

#include "battle/movement/AIDriver.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/log/ConsoleSubSystem.h"

#include <sstream>
#include <stdexcept>

bool AIMainNode::UpdateOp() {
  const Battlefield* arena = Battlefield::Now();
  // LoseHiddenTarget and the nodes dereference AIVehicleBase without a check, so a graph without a
  // vehicle must stop here.
  if (!bRunAI || !IsEnabled() || !AIVehicleBase || !arena || !arena->IsGameReady()) return false;
  LoseHiddenTarget();
  for (AIBegin* begin : GetTypeNodes<AIBegin>()) QueueOp(*begin);
  ExcuteActiveOps();
  return false;
}

void AIMainNode::LoseHiddenTarget() {
  const Ref<VehicleBase> target = AIVehicleBase->GetAimedTarget();
  if (!target || !target->IsHidden()) return;
  // Place and time are stored before the target is cleared.
  lost = {target->SeenAt(), GameManager::RealtimeSinceStartup()};
  AIVehicleBase->SetAimedTarget(nullptr);
  AIVehicleBase->SetAimedTargetDump(nullptr);
}

void AIMainNode::RegisterCommand() {
  GameManager::GetSubsystem<ConsoleSubSystem>()->RegisterCommand(
      "Graph", "VEHICLE STATEMENT: changes a node of what drives a vehicle", [](const std::string& arguments) {
        std::istringstream words(arguments);
        int id = 0;
        std::string statement;
        words >> id;
        // Takes the rest of the line, blanks included, as one statement.
        std::getline(words, statement);
        const VehicleBase* vehicle = AIDriver::DrivenVehicle(id);
        if (!vehicle) throw std::runtime_error("This client doesn't drive that vehicle");
        vehicle->AIGraph()->SetOpObject(statement + ';');  // without one it would be ignored
      });
}
