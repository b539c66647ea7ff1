#pragma once

#include "platform/halls/GameHall.h"
#include "platform/halls/HelperProgram.h"

std::unique_ptr<GameHall> Make360Hall();
std::unique_ptr<GameHall> Make4399Hall();
std::unique_ptr<GameHall> MakeQQHall();
std::unique_ptr<GameHall> MakeLumoHall();
std::unique_ptr<GameHall> MakeShunWangHall();

// Lets a login program identify the player. `account` and `secret` are its names for them; false if there is no such
// program.
bool AskProgram(HelperProgram& program, const std::string& name, const std::vector<std::string>& arguments,
                std::string_view account, std::string_view secret, const GameHall::Answer& done);
