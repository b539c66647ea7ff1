#pragma once

#include "engine/component.h"
#include "engine/node.h"

#include <cstdint>

// Cover that can be destroyed. The server stores its hit points and says when it breaks.
class BunkerBroken : public engine::Component {
public:
  static constexpr std::string_view kName = "BunkerBroken";
  int mInstanceID = -1;                               // the same number as on the server
  std::shared_ptr<engine::NodeTemplate> BrokenAsset;  // the pieces, with how they fall
  static void Describe(auto& v) {
    v("mInstanceID", &BunkerBroken::mInstanceID);
    v("BrokenAsset", &BunkerBroken::BrokenAsset);
  }

  static Ref<BunkerBroken> Find(std::uint32_t Id);  // by the server's number; may be null

  // From the server. `Reconnect`: it broke while this player was away, so there is no animation.
  static void Broken(std::uint32_t Id, bool Reconnect);
  static void SyncHp(std::uint32_t Id, std::uint32_t hp);
  static void ClearBunkerBrokens();

  void Broken();  // replaces it by falling pieces if the camera sees it; otherwise only hides it
  int InstanceID() const { return mInstanceID; }
  int Hp = 0;

  void OnStart() override;

private:
  void ShowPieces();
};
