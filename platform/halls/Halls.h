#pragma once

#include "platform/halls/GameHall.h"
#include "platform/halls/HelperProgram.h"

std::unique_ptr<GameHall> Make360Hall();
std::unique_ptr<GameHall> Make4399Hall();
std::unique_ptr<GameHall> MakeQQHall();
std::unique_ptr<GameHall> MakeLumoHall();
std::unique_ptr<GameHall> MakeShunWangHall();

// Where a platform reports the payment of an order.
std::string PayNoticeUrl(const PaymentOrder& order);

// Lets a login program identify the player. `read` takes them from its answer, and nobody from a refusal or from an
// empty one. False if there is no such program.
bool AskProgram(HelperProgram& program, const std::string& name, const std::vector<std::string>& arguments,
                GameHall::Player (*read)(const nlohmann::ordered_json& answer), const GameHall::Answer& done);
