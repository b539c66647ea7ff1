/*
 * Compares names with only the ASCII capitals folded, and throws the error that names a field and
 * the text it can't hold.
 */
#include "battle/nodegraph/Fields.h"

#include "base/Format.h"

namespace graph {

bool SameName(std::string_view a, std::string_view b) {
  const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
  return std::ranges::equal(a, b, {}, lower, lower);
}

void RefuseValue(const ValueSession& value) {
  throw std::runtime_error(Format("{0} can't be \"{1}\"", value.VirableName, value.VirableValue));
}

}  // namespace graph
