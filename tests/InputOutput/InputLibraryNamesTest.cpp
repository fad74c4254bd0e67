#include "InputOutput/src/InputLibraryNames.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::inputlibrary;

TEST(InputLibraryNames, NormalisesMethodNames)
{
  const struct {
    const char *written, *name;
  } cases[] = {{"Ackers-White", "ACKERSWHITE"},
               {"Ackers & White (1973)", "ACKERSWHITE"},
               {"ackers_and_white", "ACKERSWHITE"},
               {"Wu et al. (2000)", "WU"},
               {"WU ET AL", "WUETAL"},
               {"Soulsby-van Rijn ! default formula", "SOULSBYVANRIJN"},
               {"mkl_pardiso   ", "MKLPARDISO"},
               {"Anderson", "ANDERSON"},
               {"Sand and", "SAND"},
               {"A_AN_AND_D_B", "AB"},
               {"Van\tRijn", "VAN\tRIJN"},
               {"(1973)", ""},
               {"", ""}};
  for (const auto& [written, name] : cases) EXPECT_EQ(computestringname(written), name);
}

TEST(InputLibraryNames, CleansLinesOfCards)
{
  const struct {
    const char *line, *withoutblanks, *withoutleading;
  } cases[] = {
      {"\t \tX", "X", "X"}, {"  A\tB C ", "ABC", "AB C "}, {" a b\tc", "abc", "a bc"}, {" \t", "", ""}};
  for (const auto& [line, withoutblanks, withoutleading] : cases) {
    std::string text = line;
    deblank(text);
    EXPECT_EQ(text, withoutblanks);
    text = line;
    removeleadingspacessingle(text);
    EXPECT_EQ(text, withoutleading);
  }
  EXPECT_EQ(computestringuppercase("yang 1973 \xe9"), "YANG 1973 \xe9");
  EXPECT_EQ(computestringremove("A_B_C", "_"), "ABC");
  EXPECT_EQ(computestringremove("A", "ABC"), "A");
}

TEST(InputLibraryNames, FindsMethodsInTheirFamily)
{
  constexpr methodnames family[] = {{0, "NONE", "NONE,"}, {4, "MAX", ""}, {7, "ROW_MAX", "ROW_MAX,MAX"}};
  EXPECT_EQ(findmethodid(family, "MAX "), 7);
  EXPECT_EQ(findmethodid(family, "   "), 0);
  EXPECT_EQ(findmethodid(family, "ROW"), std::nullopt);
  EXPECT_EQ(findmethodid(family, "ROW_MAX,MAX"), std::nullopt);
  EXPECT_EQ(findmethodname(family, 4), "MAX");
  EXPECT_EQ(findmethodname(family, 5), "");
}
