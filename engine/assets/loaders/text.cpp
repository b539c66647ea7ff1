/*
 * Keeps a file's bytes unparsed as text, even for `.json`; an empty `TextAsset` takes its place
 * when loading fails.
 */
#include "engine/assets/store.h"

namespace engine {
namespace {

std::shared_ptr<Asset> LoadText(const AssetFile& file) {
  auto text = std::make_shared<TextAsset>();
  text->text = file.Text();
  return text;
}
std::shared_ptr<Asset> NoText() { return std::make_shared<TextAsset>(); }

}  // namespace

constinit const AssetKind TextAsset::kKind{"text", {".txt", ".bytes", ".json"}, &LoadText, &NoText};

}  // namespace engine
