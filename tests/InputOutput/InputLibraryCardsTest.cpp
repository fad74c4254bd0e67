/*
 * Tests the reader of cards, lines of a name followed by values. readcard takes the next line of a
 * unit, yields the name and tells the kind of line; a typed reader then takes the values from that
 * same card and converts them to the wanted unit. So readcard has to come first, as in opencard.
 * Many typing errors end the process, while a missing unit only changes the status. Tables and
 * whole blocks are read by functions that go through the lines themselves.
 */
#include "InputOutput/src/InputLibraryCards.h"
#include "InputOutput/src/InputLibraryBlocks.h"
#include "tests/support/Cards.h"

#include <vector>

using namespace surface;
using namespace surface::inputlibrary;

namespace {

// The unit of a file whose first card has been read.
int opencard(const std::string& text)
{
  const int unit = cards::open(text);
  std::string cardname;
  EXPECT_EQ(readcard(unit, cardname), acard) << text;
  return unit;
}

std::string nameof(const std::string& line)
{
  std::string cardname;
  readcard(cards::open(line), cardname);
  return cardname;
}

template <class T>
std::vector<T> list(const Array1<T>& array)
{
  return {array.begin(), array.end()};
}

} // namespace

TEST(Cards, KindsOfLines)
{
  const int unit = cards::open("\n  ! comment\n\t# comment\nNAME 1\n end of what\nEnd\nENDTIME 3\nEnD 1\n"
                               "END_PARAMETERS_2\nlast");
  // The first three lines hold no card and give 1, NAME 1 gives 0. The old name must be gone at
  // the end of the file.
  std::string cardname = "old";
  for (const int expected : {1, 1, 1, 0, -2, -2, -2, 0, -1, 0, -1})
    EXPECT_EQ(readcard(unit, cardname), expected) << cardname;
  EXPECT_EQ(cardname, "");
}

TEST(Cards, NamesEndAtASeparator)
{
  for (const char* line : {"NAME 1", "NAME\t1", " \tNAME,1", "NAME , 1", "NAME/1", "'NAME'1", "NAME"})
    EXPECT_EQ(nameof(line), "NAME") << line;
  EXPECT_EQ(nameof("\"Number of Grain Classes:\" 3"), "Number of Grain Classes:");
}

TEST(Cards, NumbersComeInTheirUnit)
{
  // The first unit applies when the card names none, the second is that of the result: 100 cm give
  // 1 m. A D may mark the exponent, an empty pair of quotes counts as no unit, and a unit behind a
  // comment sign isn't seen.
  const struct {
    const char* card;
    double metres;
  } cases[] = {{"LENGTH 100", 1},        {"LENGTH\t+1.5D2 ! about", 1.5},
               {"LENGTH .5 m", 0.5},     {"LENGTH, 1E3, MM, and more", 1},
               {"LENGTH 100 # m", 1},    {"LENGTH 200 ''", 2},
               {"LENGTH -9999 m", -9999}};
  for (const auto& [card, metres] : cases)
    EXPECT_DOUBLE_EQ(readcardscalardouble(opencard(card), "cm", "m"), metres) << card;
  EXPECT_EQ(readcardscalardouble(opencard("DENSITY\t2650 'kg/m^3'"), "kg/m^3", "kg/m^3"), 2650);
  EXPECT_EQ(readcardscalardouble(opencard("CONCENTRATION 40 %"), "", ""), 0.4);
  float single = 0;
  // The status is 0 when the card names its unit and -1 when the default is taken; 1 cm then gives
  // 10 mm.
  EXPECT_EQ(readcardscalarsingle(opencard("LENGTH 1 in"), "cm", "mm", single), 0);
  EXPECT_EQ(single, 25.4f);
  EXPECT_EQ(readcardscalarsingle(opencard("LENGTH 1"), "cm", "mm", single), -1);
  EXPECT_EQ(single, 10);
}

TEST(Cards, TextsAndSwitches)
{
  // Without quotes a blank, a slash or an exclamation mark ends the text, though a leading mark
  // belongs to it. Within quotes a doubled quote stands for one, and a missing last quote ends
  // with the line.
  const struct {
    const char *card, *text;
  } cases[] = {{"NAME Upper", "Upper"},
               {"NAME Upper Basin", "Upper"},
               {"NAME 'Upper Basin' ! the wet one", "Upper Basin"},
               {"NAME \"O\"\"Brien's\"", "O\"Brien's"},
               {"NAME Upper!the wet one", "Upper"},
               {"NAME !bang", "!bang"},
               {"NAME data/rain", "data"},
               {"NAME 'Upper Basin", "Upper Basin"}};
  for (const auto& [card, text] : cases) EXPECT_EQ(readcardcharacter(opencard(card)), text) << card;
  EXPECT_TRUE(readcardboolean(opencard("USE_IT on")));
  EXPECT_FALSE(readcardboolean(opencard("USE_IT\tOff")));
}

TEST(Cards, ListsOfNumbers)
{
  Array1<double> three(3);
  // 2*0.25 stands for two values of 0.25.
  EXPECT_EQ(readcardarraydouble(opencard("DIAMETERS 2*0.25 1 mm"), "cm", "mm", three), 0);
  EXPECT_EQ(list(three), (std::vector<double>{0.25, 0.25, 1}));
  EXPECT_EQ(readcardarraydouble(opencard("DIAMETERS 1, 2, 3"), "cm", "mm", three), -1);
  EXPECT_EQ(list(three), (std::vector<double>{10, 20, 30}));
  Array1<int> cells(2);
  EXPECT_EQ(readcardarrayinteger4(opencard("CELLS 7 -9999"), cells), 0);
  EXPECT_EQ(list(cells), (std::vector<int>{7, -9999}));
  EXPECT_EQ(readcardallocatablearraydouble(opencard("LEVELS 2 5 -9999"), "m", "m", three), -1);
  EXPECT_EQ(three(2), -9999);

  // The card counts its numbers itself.
  EXPECT_EQ(readcardallocatablearraydouble(opencard("DIAMETERS 2 1 2 cm"), "m", "m", three), 0);
  EXPECT_EQ(list(three), (std::vector<double>{0.01, 0.02}));
  const struct {
    const char* card;
    int status;
    std::vector<int> cells;
  } cases[] = {{"CELLS 3 4 5 6", -1, {4, 5, 6}},
               {"CELLS 0", -1, {}},
               {"CELLS -2", -1, {}},
               {"CELLS", -1, {}},
               {"CELLS three 4 5 6", 1, {}}};
  // The same array serves all cases, so a count that is missing, unreadable or below 1 must empty
  // what the case before left.
  for (const auto& expected : cases) {
    EXPECT_EQ(readcardallocatablearrayinteger4(opencard(expected.card), "", "", cells), expected.status);
    EXPECT_EQ(list(cells), expected.cells) << expected.card;
  }
}

// As long as a list of many grain classes may be: nothing is cut off.
TEST(Cards, LongLines)
{
  std::string line = "FRACTIONS";
  // Eight characters each: the line grows to 1609.
  for (int i = 0; i < 200; ++i) line += " 0.00501";
  Array1<double> fractions(200);
  readcardarraydouble(opencard(line), "", "", fractions);
  EXPECT_EQ(fractions(200), 0.00501);
}

TEST(CardsDeathTest, TypingErrorsEndTheProcessAndShowTheCard)
{
  const auto number = [](int unit) { readcardscalardouble(unit, "", ""); };
  const auto integer = [](int unit) { readcardinteger4(unit); };
  const auto smallinteger = [](int unit) { readcardinteger2(unit); };
  const auto text = [](int unit) { readcardcharacter(unit); };
  const auto onoff = [](int unit) { readcardboolean(unit); };
  const auto threenumbers = [](int unit) { readcardarraydouble(unit, "", "", Array1<double>(3)); };
  const auto twocells = [](int unit) { readcardarrayinteger4(unit, Array1<int>(2)); };
  const auto cells = [](int unit) {
    Array1<int> array;
    readcardallocatablearrayinteger4(unit, "", "", array);
  };
  // The readers capture nothing and so convert to plain function pointers. Among the cards are
  // numbers beyond their type, as 40000 for two bytes, and a count of 2000000000 with three values
  // behind it. In a list, whatever follows the last expected value is read as a unit: the fourth
  // number, or the 1.5 left over from 4*1.5 in a list of three.
  const struct {
    void (*read)(int unit);
    const char *card, *message;
  } cases[] = {
      {number, "DENSITY 26x0", " ERROR: Invalid Card Specification: DENSITY 26x0  Missing Card Value\n"},
      {number, "DENSITY", "Specification: DENSITY  Missing"},
      {number, "DENSITY 2650! kg", "Missing Card Value"},
      {number, "DENSITY /", "Missing Card Value"},
      {number, "DENSITY nan", "Missing Card Value"},
      {number, "DENSITY 1e999", "Missing Card Value"},
      {number, "DENSITY -9999", "Missing Card Value"},
      {integer, "ITERATIONS 2.5", "Missing Card Value"},
      {integer, "ITERATIONS 3000000000", "Missing Card Value"},
      {smallinteger, "CLASSES 40000", "Missing Card Value"},
      {text, "FILE /data/rain", "Missing Card Value"},
      {onoff, "USE_IT", "ERROR: Could not read Control file card: USE_IT\n"},
      {onoff, "USE_IT yes", " ERROR: Invalid value for card: USE_IT\n   Value must be either ON or OFF\n"},
      {threenumbers, "DIAMETERS 1 2",
       " ERROR: READCardArrayDouble: Invalid Card Specification: DIAMETERS 1 2  Missing Card Value\n"},
      {cells, "CELLS 2000000000 1 2 3", "Missing Card Value"},
      {number, "LENGTH 5 furlong",
       " ERROR: Invalid Card Specification: LENGTH 5 furlong  Unknown Unit: furlong\n"},
      {threenumbers, "DIAMETERS 1 2 3 4 mm", "Unknown Unit: 4\n"},
      {threenumbers, "DIAMETERS 4*1.5", "Unknown Unit: 1.5\n"},
      {twocells, "CELLS 7 8 9", "Unknown Unit: 9\n"},
      {cells, "CELLS 2 7 8 9", "Unknown Unit: 9\n"}};
  for (const auto& expected : cases)
    cards::expectstop(
        expected.card,
        [&](int unit) {
          std::string cardname;
          readcard(unit, cardname);
          expected.read(unit);
        },
        expected.message);
}

TEST(Cards, TableOfNamesAndValues)
{
  const int unit = cards::open("A 1 m\n# no row\nB 250\nEND\nC 3");
  Array1<std::string> names(5);
  Array1<double> values(5);
  int numrows = 0;
  // The line without a row is skipped, 250 without a unit counts as cm, and END keeps C out of the
  // table.
  EXPECT_EQ(readtablenamevaluedouble(unit, numrows, names, values, "cm", "m"), endofblock);
  EXPECT_EQ(numrows, 2);
  EXPECT_EQ(names(2), "B");
  EXPECT_EQ(values(2), 2.5);
  ASSERT_EQ(rewindunit(unit), 0);
  // With room for two names the table is full before END is reached, hence 0.
  EXPECT_EQ(readtablenamevaluedouble(unit, numrows, names.view().part(1, 2), values, "cm", "m"), 0);
  EXPECT_EQ(nameof(""), "");
}

namespace {

struct channel {
  double length = 0;
  int cells = 0;
  bool open = false;
  std::string name;
  double width = 0;
};
void setwidth(channel& record, double width) { record.width = width; }

// Each row ties the names of a card to a member or a setter. The first unit is that of the record,
// the second, if given, the default of the card: WIDTH 24 is 24 in and is stored as 2 ft. LENGTH
// has two spellings, parted by a comma.
constexpr cardtype<channel> channelcards[] = {{"LENGTH,Length:", cardnumber<&channel::length>, "ft"},
                                              {"WIDTH", cardnumber<setwidth>, "ft", "in"},
                                              {"CELLS", cardinteger<&channel::cells>},
                                              {"OPEN", cardswitch<&channel::open>},
                                              {"NAME", cardtext<&channel::name>}};

} // namespace

TEST(Cards, ABlockFillsItsRecord)
{
  std::string text;
  for (int i = 0; i < 2000; ++i) text += "! a long introduction\n";
  text += "LENGTH 12 in\nCELLS 5\nOPEN ON\nlength 3\nWIDTH 24\nNAME 'A B'\nEND_CHANNEL\nCELLS 6\n";
  const int unit = cards::open(text);
  channel record;
  testing::internal::CaptureStdout();
  // length in small letters matches no row, so it warns and leaves the value 1 alone. Reading
  // stops at END_CHANNEL; the second call goes on behind it, takes CELLS 6 and warns because the
  // file ends before the block does.
  EXPECT_EQ(readcards(record, unit, channelcards, {"No card: ", "Too short: "}), endofblock);
  EXPECT_DOUBLE_EQ(record.length, 1);
  EXPECT_EQ(record.cells, 5);
  EXPECT_TRUE(record.open);
  EXPECT_EQ(record.width, 2);
  EXPECT_EQ(record.name, "A B");
  EXPECT_EQ(readcards(record, unit, channelcards, {"No card: ", "Too short: "}), endoffile);
  EXPECT_EQ(record.cells, 6);
  EXPECT_EQ(testing::internal::GetCapturedStdout(), " WARNING: No card: length\n WARNING: Too short: \n");
}
