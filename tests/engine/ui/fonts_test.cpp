/*
 * Shapes single words in several scripts, plain and bold, and checks that each word gets its
 * glyphs from one font.
 */
#include "engine/ui/fonts.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

#include <vector>

using namespace engine;

namespace {

// Names and messages come in languages that the game itself doesn't speak.
TEST(Fonts, DrawEachWordOfForeignPlayersInOneFont) {
  Engine engine;
  for (const char* word : {"Zażółć", "Łukasz", "Příliš", "Győző", "Çağrı", "Știință", "Šarūnas", "Γιώργος", "Їжак",
                           "Ђорђе", "ŁUKASZ", "Nguyễn", "Sørensen"})
    for (const bool bold : {false, true}) {
      std::vector<Letter> letters;
      Module<Fonts>().Shape(word, 0, bold, LetterCase::AsWritten, letters);
      ASSERT_FALSE(letters.empty());
      for (const Letter& letter : letters) {
        // Glyph 0 is what a font shows for a character it lacks.
        EXPECT_NE(letter.glyph, 0u) << word;
        EXPECT_EQ(letter.font, letters[0].font) << word;
      }
    }
}

}  // namespace
