/*
 * Computes the edit distance of two texts in UTF-16 units, by filling a table in which each cell
 * holds the distance between two beginnings.
 */
#include "core/util/StringCompute.h"

#include "base/Utf16.h"

#include <algorithm>

void StringCompute::StringComputeInit(std::string_view str1, std::string_view str2) {
  first_ = Utf16(str1);
  second_ = Utf16(str2);
  result_ = {};
  matrix_.assign((first_.size() + 1) * (second_.size() + 1), 0);
}

void StringCompute::Compute() {
  // A default-constructed object has no cells yet; two empty texts give it one.
  if (matrix_.empty()) StringComputeInit({}, {});
  const std::size_t rows = first_.size() + 1, columns = second_.size() + 1;
  for (std::size_t column = 0; column < columns; ++column) At(0, column) = std::int32_t(column);
  for (std::size_t row = 0; row < rows; ++row) At(row, 0) = std::int32_t(row);
  for (std::size_t row = 1; row < rows; ++row)
    for (std::size_t column = 1; column < columns; ++column) {
      const std::int32_t replace = first_[row - 1] == second_[column - 1] ? 0 : 1;
      At(row, column) = std::min({At(row - 1, column) + 1, At(row, column - 1) + 1, At(row - 1, column - 1) + replace});
    }
  result_.Difference = At(rows - 1, columns - 1);
  // Both sizes are one more than the lengths, so two empty texts don't divide by 0. "kitten" and
  // "sitting" give 1 - 3/8 = 0.625.
  result_.Rate = 1 - float(result_.Difference) / float(std::max(rows, columns));
}
