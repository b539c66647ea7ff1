/*
 * Loads the configuration tables on request and holds callbacks until the tables can be read. Load
 * queues the callback first, then reads the tables within the same call, publishes them and runs
 * the queue in order; a failed load leaves the queue for the next one. If space was lacking, the
 * player gets a dialog whose button ends the game.
 */
#include "core/app/MetaDataSubsystem.h"

#include "base/Format.h"
#include "base/Guard.h"
#include "core/Services.h"
#include "core/app/GameManager.h"
#include "core/util/Text.h"
#include "engine/platform.h"
#include "tables/install.h"

namespace {

TablePlaces Places() {
  const std::filesystem::path data = engine::Module<engine::Folders>().Persistent();
  const std::string downloads = Services::Ins().DownloadFolder();
  return {
      .installed = data / GameManager::RESOURCE_VERSION / "data",
      .downloaded = std::filesystem::path(downloads.empty() ? (data / "Resources").string() : downloads) / "Datas",
      .builtIn = BuiltPackage,
      .freeSpace = engine::FreeSpace,
  };
}

}  // namespace

void AskForSpace(std::uint64_t bytes) {
  const Services& services = Services::Ins();
  std::string text = services.L("ID_DiskSizeTip");
  // Getting the id itself back means there is no text for it, so an English one stands in.
  if (text == "ID_DiskSizeTip")
    text = "Your device is low on storage space.  Please reserve {0} for better game experience.";
  services.LoadingShowDialog({.title = services.L("ID_Tip"),
                              .text = Format(text, GameUtil::HumanReadableFilesize(bytes)),
                              .ok = services.L("ID_OK"),
                              .onOk = [] { engine::Engine::Current().quit = true; }});
}

void MetaDataSubsystem::Load(VoidFunctionCallback ready) {
  WhenReady(std::move(ready));
  // When ready, the callback has already been run or queued above; during a load, a nested request
  // leaves its callback to the outer one.
  if (ready_ || loading_) return;
  loading_ = true;
  lacksSpace_ = false;
  TableLoad load;
  Guard("MetaDataSubsystem", [&] { load = LoadTables(Places()); });
  loading_ = false;
  if (load.tables) {
    TableSet::Publish(std::move(load.tables));
    ready_ = true;
    RunWaiting();
  } else if (load.neededSpace) {
    lacksSpace_ = true;
    AskForSpace(load.neededSpace);
  }
}

std::string MetaDataSubsystem::Version() const { return TablesVersion(Places()); }

void MetaDataSubsystem::WhenReady(VoidFunctionCallback ready) {
  // A list that isn't empty while ready_ is set means RunWaiting is at work: if A adds C while B
  // waits, the order is A, B, C.
  if (ready_ && waiting_.empty()) return ready();
  waiting_.push_back(std::move(ready));
}

void MetaDataSubsystem::RunWaiting() {
  // A callback stays in the list while it runs, so that callbacks which it adds run after those that are already
  // waiting.
  for (; !waiting_.empty(); waiting_.pop_front()) Guard("MetaDataSubsystem", VoidFunctionCallback(waiting_.front()));
}

void GameManager::InitProtoDataManager(VoidFunctionCallback ready) { MetaDataSubsystem::Ins().Load(std::move(ready)); }
