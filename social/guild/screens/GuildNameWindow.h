#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "widgets/growth/CostView.h"

#include <memory>
#include <string>
#include <string_view>

// Base of the windows in which a player pays for a guild's name: founding one, and renaming it. They stay open until
// the server has accepted the name.
class GuildNameWindow : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

protected:
  explicit GuildNameWindow(std::string_view input) : mInput(input) {}
  virtual void Pay(const std::string& name) = 0;               // the name is allowed, and the player can pay
  void ShowPrice(std::int64_t row, std::string_view caption);  // a row of StdOther, and a text id

  std::shared_ptr<CostView> mCost;

private:
  void OnPay();
  void OnError(std::uint32_t) { ReloadDatas(); }

  const std::string_view mInput;  // name of the field for it
};
