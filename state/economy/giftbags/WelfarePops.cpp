#include "state/economy/giftbags/WelfarePops.h"

#include "core/setting/GamePrefs.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/recharge/ChargeDatas.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <array>

namespace {

using namespace WelfarePops;

struct Pop {
  std::string_view card, done;            // done: the flag of a card that was offered
  std::array<std::string_view, 2> after;  // flags, one of which triggers the offer
};
constexpr Pop kPops[] = {{Cards::kMonth, "isPopMonthCardEdPrefs", {kOpenedFuel, kOpenedFuel}},
                         {Cards::kVehicle, "isPop68LifeCardEdPrefs", {kTriedVehicle, kTriedVehicle}},
                         {Cards::kWeapons, "isPop98LifeCardEdPrefs", {kSawWeapon, kSawWeaponDetails}}};

// One JSON text for each player on this computer: {"isOpenMedalEdPrefs":true}
std::string PopsKey() { return std::to_string(GlobalDatas::Datas().RoleNumID) + "WelfarePrefs"; }

// The main screen asks several times a second, so the text is parsed only when it has changed.
const nlohmann::ordered_json& ReadFlags() {
  static std::string read;
  static nlohmann::ordered_json flags = nlohmann::ordered_json::object();
  if (std::string text = GamePrefs::GetStringValue(PopsKey()); text != read) {
    flags = nlohmann::ordered_json::parse(text, nullptr, false);
    if (!flags.is_object()) flags = nlohmann::ordered_json::object();
    read = std::move(text);
  }
  return flags;
}
bool IsSaved(const nlohmann::ordered_json& flags, std::string_view flag) {
  const auto found = flags.find(std::string(flag));
  return found != flags.end() && found->is_boolean() && found->get<bool>();
}

}  // namespace

void WelfarePops::SaveState(std::string_view flag) {
  auto flags = ReadFlags();
  if (IsSaved(flags, flag)) return;
  flags[std::string(flag)] = true;
  GamePrefs::SetStringValue(PopsKey(), flags.dump());
}

// This is decided only once, when the player returns to the main screen for the first time after that. Players who have
// had the card by then never get the offer.
bool WelfarePops::TakeTurn(std::string_view card) {
  const auto* pop = std::ranges::find(kPops, card, &Pop::card);
  const auto& flags = ReadFlags();
  if (pop == std::end(kPops) || IsSaved(flags, pop->done) ||
      std::ranges::none_of(pop->after, [&](std::string_view flag) { return IsSaved(flags, flag); }))
    return false;
  SaveState(pop->done);
  const auto* known = CardDatas::Ins().GetCardByName(card);
  return known && !known->isbuy && !CardDatas::IsReplaced(*known) && ChargeDatas::Ins().GetCardChargeItem(card) &&
         !ChargeDatas::Ins().HasBought(card);
}
