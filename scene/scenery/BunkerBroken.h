#pragma once

#include "engine/component.h"
#include "engine/node.h"

#include <cstdint>

// Cover that can be shot to pieces. The server keeps its hit points and says when it breaks.
class BunkerBroken : public engine::Component {
public:
  static constexpr std::string_view kName = "BunkerBroken";
  int mInstanceID = -1;                               // the server knows the same number
  std::shared_ptr<engine::NodeTemplate> BrokenAsset;  // the pieces, with how they fall
  static void Describe(auto& v) {
    v("mInstanceID", &BunkerBroken::mInstanceID);
    v("BrokenAsset", &BunkerBroken::BrokenAsset);
  }

  // From the server. `Reconnect`: it broke while this player was away, who sees nothing of it.
  static void Broken(std::uint32_t Id, bool Reconnect);
  static void SyncHp(std::uint32_t Id, std::uint32_t hp);
  static void ClearBunkerBrokens();

  void Broken();  // now, in pieces where somebody looks
  int InstanceID() const { return mInstanceID; }
  int Hp = 0;

  void OnStart() override;

private:
  void ShowPieces();
};
