/*
 * Turns layout texts into trees of nodes. Refresh lists the folder; Find parses a file on first
 * use and has Whole put a copy of another file's tree where a line names that file as its kind,
 * with Change laying the user's children over it. Make builds nodes from the merged tree through
 * MakeObject, where registered kinds and words act on each object. Merged trees are kept in
 * files_, and FindKind decides whether a name is a kind or a file, so kinds must be registered
 * before a layout using them is first needed.
 */
#include "engine/ui/layout.h"

#include "base/Files.h"
#include "engine/engine.h"
#include "engine/ui/preview.h"
#include "engine/ui/problems.h"
#include "engine/ui/skin.h"
#include "engine/ui/words.h"

#include <algorithm>

namespace engine {
namespace {

constexpr const char* kFolder = "data/ui";
constexpr const char* kStyles = "data/ui/styles.txt";
constexpr int kDeepest = 16;  // nesting of styles

// Finds a line by its name below `root`: first among its children, then deeper, in the order of the file.
LayoutLine* FindLine(LayoutLine& root, std::string_view name) {
  for (LayoutLine& child : root.children)
    if (child.name == name) return &child;
  for (LayoutLine& child : root.children)
    if (LayoutLine* found = FindLine(child, name)) return found;
  return nullptr;
}

// kSlot marks the line of a part that takes the objects which the part's users add. It is removed once they are added.
constexpr std::string_view kSlot = "slot", kPart = "part";

LayoutLine* FindSlot(LayoutLine& root) {
  if (std::ranges::find(root.words, kSlot) != root.words.end()) return &root;
  for (LayoutLine& child : root.children)
    if (LayoutLine* found = FindSlot(child)) return found;
  return nullptr;
}
LayoutLine Filled(LayoutLine part) {
  while (LayoutLine* slot = FindSlot(part)) std::erase(slot->words, kSlot);
  return part;
}

// Adds what another line says about an object.
void Append(LayoutLine& object, const LayoutLine& line) {
  constexpr std::string_view kName = "name=";
  for (const std::string& word : line.words)
    if (word.starts_with(kName))
      object.name = word.substr(kName.size());
    else
      object.words.push_back(word);
  if (line.text) object.text = line.text;
  object.tweens.insert(object.tweens.end(), line.tweens.begin(), line.tweens.end());
  // Starts at 1 because the first kind only says which part or object is meant: of "cell+toggle",
  // with cell a file, just toggle is added.
  for (std::size_t i = 1; i < line.kinds.size(); ++i) object.kinds.push_back(line.kinds[i]);
}

}  // namespace

void LayoutObject::Problem(std::string_view what) const {
  // Includes the object's name, because words of a part's user are reported with the file and line of the part.
  Module<UiProblems>().Add("{0}:{1}: {2} ({3})", *line.file, line.number, what, line.name);
}

Layouts::Layouts() {
  AddBasicKinds(*this);
  AddControlKinds(*this);
  AddScrollKinds(*this);
  AddDrawnKinds(*this);
  AddEffects(*this);
  AddTweens(*this);
  Refresh();
}

// ---- Layouts: files

bool Layouts::Refresh() {
  std::error_code error;
  std::map<std::filesystem::path, std::filesystem::file_time_type> times;
  for (const auto& found : std::filesystem::recursive_directory_iterator(kFolder, error))
    if (found.is_regular_file(error)) times[found.path()] = found.last_write_time(error);
  if (times == times_) return false;
  times_ = std::move(times);
  // Ends the trees that Find handed out, and also the layouts from Put, which have no file to come
  // back from.
  files_.clear();
  for (const auto& [path, time] : times_) {
    if (path.extension() != ".ui") continue;
    // Paths come in sorted order, so of a/Menu.ui and b/Menu.ui the first stays and the second is
    // only reported.
    const auto [entry, fresh] = files_.try_emplace(path.stem().string(), Entry{path, {}});
    if (!fresh) Module<UiProblems>().Add("{0} and {1} have one name", entry->second.path.string(), path.string());
  }
  ReadStyles();
  Module<Skin>().Reload();
  return true;
}

void Layouts::Watch() {
  constexpr float kInterval = 0.5f;
  Engine::Current().At(Phase::FrameEnd, [this, waited = 0.0f]() mutable {
    waited += Engine::Current().time.delta;
    if (waited < kInterval) return;
    waited = 0;
    if (Refresh()) onChange();
  });
}

void Layouts::ReadStyles() {
  styles_.clear();
  const std::string text = GameUtil::GetStringFromFile(kStyles);
  for (std::string_view line : SplitLines(text)) {
    const auto words = SplitWords(line);
    // The words are views into the line, so the pointers' difference is an offset: "title big
    // bold" stores "big bold" under title. The last line of a name wins.
    if (words.size() > 1) styles_[std::string(words[0])] = line.substr(std::size_t(words[1].data() - line.data()));
  }
}

std::vector<std::string> Layouts::Names() const {
  std::vector<std::string> names;
  for (const auto& [name, entry] : files_) names.push_back(name);
  return names;
}
std::string Layouts::PlaceOf(std::string_view name) const {
  const auto found = files_.find(name);
  return found == files_.end() ? std::string() : found->second.path.string();
}

void Layouts::Put(std::string name, std::string_view text) {
  auto root = ParseLayout(text, name);
  // The empty path makes Find keep this tree instead of reading a file; whole is still false, so
  // its parts get merged on first use.
  files_[std::move(name)] = {{}, std::move(root)};
  for (auto& [other, entry] : files_)  // other files may use this one, so they are read again
    if (!entry.path.empty()) entry.whole = false;
}

const LayoutLine* Layouts::Find(std::string_view name) {
  const auto found = files_.find(name);
  if (found == files_.end()) return nullptr;
  Entry& entry = found->second;
  // True when Whole, called below, has come back to this file through a part. Null breaks the
  // circle; Whole then reports the line and makes it a box.
  if (entry.reading) {
    Module<UiProblems>().Add("{0} is a part of itself", name);
    return nullptr;
  }
  if (!entry.whole) {
    entry.reading = true;
    if (!entry.path.empty()) entry.root = ParseLayout(GameUtil::GetStringFromFile(entry.path), entry.path.string());
    if (entry.root) entry.root = Whole(std::move(*entry.root));
    entry.reading = false;
    // Set even if parsing gave nothing, so an empty file is reported once and not at each use.
    entry.whole = true;
  }
  return entry.root ? &*entry.root : nullptr;
}

// ---- Layouts: objects

const LayoutKind* Layouts::FindKind(std::string_view name) const {
  const auto found = std::ranges::find(kinds_.rbegin(), kinds_.rend(), name, &LayoutKind::name);  // later ones win
  return found == kinds_.rend() ? nullptr : &*found;
}

// A registered kind goes before a file of the same name. For a part, the line's children go
// unresolved to Change, as they may only alter objects the part has; otherwise they are resolved
// here. The parser gives each line at least one kind.
LayoutLine Layouts::Whole(LayoutLine line) {
  const bool basic = FindKind(line.kinds[0]);
  const LayoutLine* part = basic ? nullptr : Find(line.kinds[0]);
  if (part) {
    LayoutLine whole = *part;
    whole.name = line.name;
    if (!FindSlot(whole)) whole.words.emplace_back(kPart);
    Append(whole, line);
    Change(whole, line);
    return whole;
  }
  if (!basic) {
    Module<UiProblems>().Add("{0}:{1}: there is no kind and no file \"{2}\"", *line.file, line.number, line.kinds[0]);
    line.kinds[0] = "box";
  }
  for (LayoutLine& child : line.children) {
    // This file has filled the part's slot; a slot of the file itself stays open.
    const bool ownPart = !FindKind(child.kinds[0]);
    // ownPart is read before this, because Whole puts the kinds of the part's root in place of the
    // child's.
    child = Whole(std::move(child));
    if (ownPart) child = Filled(std::move(child));
  }
  return line;
}

// Matches by name at any depth. If the part has "Title" and its user writes "Title label big", the
// word big goes behind Title's own words. A name the part lacks becomes a new object in the slot,
// or directly below the part's root if there is no slot.
void Layouts::Change(LayoutLine& part, const LayoutLine& changes) {
  for (const LayoutLine& change : changes.children) {
    LayoutLine* object = FindLine(part, change.name);
    if (!object) {
      LayoutLine* const slot = FindSlot(part);
      // Filled takes the slots off the new object; in a part without a slot, one left there would
      // catch the next object added.
      LayoutLine added = Filled(Whole(change));
      (slot ? *slot : part).children.push_back(std::move(added));
      continue;
    }
    // A file's name isn't compared, since merging has already replaced it by the kind of that
    // file's root.
    if (FindKind(change.kinds[0]) && change.kinds[0] != object->kinds[0])
      Module<UiProblems>().Add("{0}:{1}: in its part, \"{2}\" is a {3}", *change.file, change.number, change.name,
                               object->kinds[0]);
    Append(*object, change);
    Change(*object, change);
  }
}

Ref<Node> Layouts::Make(std::string_view name, Ref<Node> parent) {
  const LayoutLine* file = Find(name);
  if (!file) {
    Module<UiProblems>().Add("there is no layout \"{0}\"", name);
    return {};
  }
  // Built outside the scene first, so that all components wake up together, and those of hidden nodes don't.
  const Ref<Node> root = MakeObject(*file, {});
  const Ref<Panel> panel = root->GetOrAdd<Panel>();
  if (panel->depth == 0) panel->depth = 1;  // leaves depth 0 for an older screen that is to be below it
  const Ref<LayoutRoot> layout = root->Add<LayoutRoot>();
  if (parent) root->SetParent(parent, Keep::Local);
  if (parent && parent->Get<Canvas>()) {
    layout->Fit();
    return root;
  }
  Arrange(*root);
  const Ref<Widget> around = parent ? parent->Get<Widget>() : nullptr;
  // A size below 0 is unset on that axis and taken from the parent: with place.size {300, -1} in a
  // widget of 800 by 600, this second pass arranges within 300 by 600.
  if (const Place& place = *root->Get<Place>(); around && place.share > 0 && !parent->Get<Flow>())
    Arrange(*root,
            {place.size.x < 0 ? around->size.x : place.size.x, place.size.y < 0 ? around->size.y : place.size.y});
  return root;
}

// The order matters: kinds give the node its components, words then set fields on them, children
// need the node as parent, finish expects the children, and tweens come last.
Ref<Node> Layouts::MakeObject(const LayoutLine& line, Ref<Node> parent) {
  const Ref<Node> node = parent ? Node::New(line.name, parent) : Node::NewTemplate(line.name);
  const Ref<Place> place = node->Add<Place>();
  if (Module<Samples>().wanted) {
    const Ref<Sample> above = parent ? parent->Get<Sample>() : nullptr;
    node->Add<Sample>()->origin = above ? above->origin + "/" + line.name : line.name;
  }
  LayoutObject object{*this, line, *node, *place, {}};
  // "=OK" becomes the text OK itself, while "OK" is an id for localise.
  if (line.text) object.text = line.text->starts_with('=') ? line.text->substr(1) : localise(*line.text);

  // These point into kinds_, so no kind may be added while an object is made.
  std::vector<const LayoutKind*> kinds;
  for (const std::string& name : line.kinds) {
    const LayoutKind* kind = FindKind(name);
    if (!kind)
      object.Problem("there is no kind \"" + name + "\"");
    else
      kinds.push_back(kind);
  }
  for (const LayoutKind* kind : kinds) {
    if (kind->make)
      kind->make(object);
    else if (!object.node.Get<Widget>())
      object.Be<Sprite>();
    if (kind == kinds.front()) Apply(object, kind->words);  // the other kinds add abilities, not looks
  }
  // Runs after the kind's own words, so the line wins where both set one field; a part's words
  // stand before its user's.
  for (const std::string& word : line.words) ApplyWord(object, word, 0);
  for (const LayoutLine& child : line.children) MakeObject(child, node);
  for (const LayoutKind* kind : kinds)
    if (kind->finish) kind->finish(object);
  for (const std::string& tween : line.tweens)
    if (addTween) addTween(object, tween);
  return node;
}

// The text doesn't pass through Whole, so its lines can name registered kinds but no layout files.
Ref<Node> Layouts::AddInside(LayoutObject& object, std::string_view text) {
  const auto line = ParseLayout(text, *object.line.file);
  return line ? MakeObject(*line, &object.node) : nullptr;
}

void Layouts::Apply(LayoutObject& object, std::string_view words) {
  for (std::string_view word : SplitWords(words)) ApplyWord(object, word, 0);
}

void Layouts::ApplyStyle(LayoutObject& object, std::string_view name) {
  if (const auto style = styles_.find(name); style != styles_.end()) Apply(object, style->second);
}

void Layouts::ApplyWord(LayoutObject& object, std::string_view word, int depth) {
  const auto [key, value] = SplitPair(word);
  // Later definitions of a word win; if one can't be applied to this object, earlier ones are tried.
  bool known = false;
  for (auto one = words_.rbegin(); one != words_.rend(); ++one) {
    if (one->key != key) continue;
    known = true;
    if (one->apply(object, value)) return;
  }
  // Depths 0 to 15 open a style. One that contains itself ends at depth 16, where its name no
  // longer counts as a style, instead of recursing forever.
  if (const auto style = styles_.find(key); style != styles_.end() && value.empty() && depth < kDeepest) {
    for (std::string_view inner : SplitWords(style->second)) ApplyWord(object, inner, depth + 1);
    return;
  }
  const auto size = ReadSize(key);
  if (size && value.empty()) {
    if (size->x >= 0) object.place.size.x = size->x;
    if (size->y >= 0) object.place.size.y = size->y;
    return;
  }
  object.Problem("\"" + std::string(word) + (known ? "\" has no meaning here" : "\" is no word of the language"));
}

}  // namespace engine
