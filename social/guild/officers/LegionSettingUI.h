#pragma once

#include "social/guild/screens/GuildNameWindow.h"
#include "social/guild/screens/JoinConditions.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>

namespace engine {
class UIToggle;
}

// The guild's name and conditions for joining, if the player's position allows changing them.
class LegionSettingUI final : public GuildWindow {
public:
  static bool MaySet();  // anything here

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnClickOk();
  void OnClickChangeName();
  void OnClickAutoCheck(const Ref<engine::UIToggle>& toggle);

  std::shared_ptr<JoinConditions> mConditions;
  std::optional<std::pair<std::uint32_t, std::uint32_t>>
      mStored;             // the guild's conditions that were shown last: rank and VIP level
  bool mApproves = false;  // applications are accepted automatically, as the server or the player has set it last
};

// Another name, for money.
class LegionChangeNameSubUI final : public GuildNameWindow {
public:
  LegionChangeNameSubUI() : GuildNameWindow("NameInput") {}
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void Pay(const std::string& name) override;
  void OnChanged();

  std::string mRequested;  // the new name
};
