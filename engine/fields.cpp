/*
 * Turns parsed JSON into field values and throws std::runtime_error where a value doesn't fit. A
 * FieldInput holds only references to one value and to the scope of its file, so both must outlive
 * it. At, Of and Member lead to the values inside, and the templates in the header choose the
 * matching Read for each field. ReadData joins the steps for a whole data file: it parses the
 * bytes, makes a scope and passes both on.
 */
#include "engine/fields.h"

#include "base/Guard.h"
#include "engine/assets/json.h"
#include "engine/assets/store.h"
#include "engine/node.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace engine {
namespace {

[[noreturn]] void Expected(const char* what, const nlohmann::json& instead) {
  // Lists and objects appear only by their type and other values are cut, which keeps the log line
  // short. A 12 in place of text gives "text expected instead of 12".
  const std::string found = instead.is_structured() ? instead.type_name() : instead.dump().substr(0, 40);
  throw std::runtime_error(std::string(what) + " expected instead of " + found);
}

const std::string& TextOf(const nlohmann::json& value) {
  // Gives null for another type instead of throwing, and no copy is made: the result lives as long
  // as the JSON content.
  const auto* text = value.get_ptr<const std::string*>();
  if (!text) Expected("text", value);
  return *text;
}

}  // namespace

nlohmann::json ParseJson(std::span<const std::uint8_t> bytes) {
  try {
    // The last two arguments turn exceptions on and let the parser skip comments.
    return nlohmann::json::parse(bytes.begin(), bytes.end(), nullptr, true, true);
  } catch (const nlohmann::json::exception& error) {
    const std::string_view text = error.what();  // "[json.exception.…] parse error at line 3, column 5: …"
    throw std::runtime_error(std::string(text.substr(std::min(text.size(), text.find("] ") + 2))));
  }
}

// ---- FieldInput: values

void FieldInput::Read(bool& value) const {
  if (!value_.is_boolean()) Expected("true or false", value_);
  value = value_.get<bool>();
}

void FieldInput::Read(float& value) const {
  if (!value_.is_number()) Expected("a number", value_);
  value = value_.get<float>();
}

std::int64_t FieldInput::Integer(std::int64_t least, std::int64_t most) const {
  const auto* number = value_.get_ptr<const nlohmann::json::number_integer_t*>();
  // The limits come from the field's type, so 256 for an 8-bit unsigned field throws and doesn't
  // wrap to 0. The parser stores 2.0 as a floating-point number, which is refused as well.
  if (!number || *number < least || *number > most) Expected("a whole number in range", value_);
  return *number;
}

void FieldInput::Read(std::string& value) const { value = TextOf(value_); }

void FieldInput::ReadNumbers(std::initializer_list<float*> numbers) const {
  // The count must match exactly: two numbers don't make a Vec3. If a later item isn't a number,
  // the earlier ones have been written already.
  if (!value_.is_array() || value_.size() != numbers.size()) Expected("a list of numbers", value_);
  std::size_t i = 0;
  for (float* number : numbers) At(i++).Read(*number);
}

void FieldInput::Read(Vec2& v) const { ReadNumbers({&v.x, &v.y}); }
void FieldInput::Read(Vec3& v) const { ReadNumbers({&v.x, &v.y, &v.z}); }
void FieldInput::Read(Vec4& v) const { ReadNumbers({&v.x, &v.y, &v.z, &v.w}); }
void FieldInput::Read(Rect& r) const { ReadNumbers({&r.x, &r.y, &r.width, &r.height}); }

void FieldInput::Read(Quat& value) const {
  Vec3 degrees;
  Read(degrees);
  value = FromEuler(degrees);
}

void FieldInput::Read(Color& value) const {
  // Three numbers leave out the alpha, which then becomes 1.
  if (value_.is_array() && value_.size() == 3) return value.a = 1, ReadNumbers({&value.r, &value.g, &value.b});
  if (value_.is_array()) return ReadNumbers({&value.r, &value.g, &value.b, &value.a});
  const std::string& text = TextOf(value_);
  std::uint32_t bits = 0;
  const char* end = text.data() + text.size();
  // The length is tested first, so text[0] exists. from_chars stops at the first character that
  // isn't a hexadecimal digit, so reaching the end means that all of them were.
  const bool whole = (text.size() == 7 || text.size() == 9) && text[0] == '#' &&
                     std::from_chars(text.data() + 1, end, bits, 16).ptr == end;
  if (!whole) Expected("a colour like \"#FF8000\"", value_);
  // Adds a full alpha, so that both forms have the same layout. "#FF8000" becomes FF8000FF, which
  // gives red 1, green 128 / 255, blue 0 and alpha 1.
  if (text.size() == 7) bits = bits << 8 | 0xFF;
  const auto part = [bits](int shift) { return float(bits >> shift & 0xFF) / 255; };
  value = {part(24), part(16), part(8), part(0)};
}

std::vector<float> FieldInput::Numbers() const {
  std::vector<float> numbers(value_.is_array() ? value_.size() : 1);
  // A value that isn't a list reads itself: 5 gives {5}, while an empty list gives no numbers.
  for (std::size_t i = 0; i < numbers.size(); ++i) (value_.is_array() ? At(i) : *this).Read(numbers[i]);
  return numbers;
}

std::size_t FieldInput::Count() const {
  if (!value_.is_array()) Expected("a list", value_);
  return value_.size();
}

// The index isn't checked, so callers must keep it below the size of the list.
FieldInput FieldInput::At(std::size_t index) const { return {value_[index], scope_}; }

const nlohmann::json* FieldInput::Member(std::string_view name) const {
  if (!value_.is_object()) Expected("{…}", value_);
  const auto found = value_.find(name);
  return found == value_.end() ? nullptr : &*found;
}

void FieldInput::ReportUnknown(const std::vector<std::string_view>& known) const {
  // An extra member is only reported, so the rest of the file still loads.
  for (const auto& [name, value] : value_.items())
    if (std::ranges::find(known, name) == known.end()) ReportException(scope_.file, "unknown field \"" + name + "\"");
}

// ---- FieldInput: assets, nodes and components

std::shared_ptr<Asset> FieldInput::LoadAsset(const AssetKind& kind) const {
  const std::string& path = TextOf(value_);
  if (path.empty()) return nullptr;
  return scope_.store.LoadNamed(kind, path, scope_.file);
}

// Notes the path that LoadAsset would load, without loading it.
void FieldInput::AddReference(const AssetKind& kind, std::vector<AssetReference>& references) const {
  if (const std::string& path = TextOf(value_); !path.empty()) references.push_back({&kind, path});
}

Ref<Node> FieldInput::LinkedNode() const {
  const std::string& path = TextOf(value_);
  if (path.empty()) return {};
  // Without a root, as in data files, any path that isn't empty ends in the exception below.
  Ref<Node> found = scope_.root ? FindInTree(*scope_.root, path) : nullptr;
  if (!found) throw std::runtime_error("there is no node \"" + path + "\"");
  return found;
}

std::vector<Component*> FieldInput::LinkedComponents() const {
  const Ref<Node> node = LinkedNode();
  // A link to a component is stored as the path of its node. ReadField then takes the first
  // component here that has the field's class.
  return node ? std::vector(node->Components().begin(), node->Components().end()) : std::vector<Component*>();
}

void ReadData(const AssetFile& file, const std::function<void(const FieldInput& in)>& read) {
  // Content and scope are local, so `read` must not keep its input, or pointers into it, after it
  // returns.
  const nlohmann::json content = ParseJson(file.bytes);
  const FieldScope scope{file.place, file.store, {}};
  read({content, scope});
}

}  // namespace engine
