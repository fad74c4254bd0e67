/*
 * Asks the machine for its processors and checks the answers against each other, since the numbers
 * differ between machines.
 */
#include "Common/src/SystemInfo.h"

#include <gtest/gtest.h>

using namespace surface;
using namespace surface::systeminfomodule;

TEST(SystemInfo, GivesThreadsByRequestAndWork)
{
  const int cores = getnumbercores();
  EXPECT_EQ(getnumberthreads(0), cores);
  EXPECT_EQ(getnumberthreads(-4), cores);
  EXPECT_EQ(getnumberthreads(1), 1);
  EXPECT_EQ(getnumberthreads(cores + 8), cores);
  EXPECT_EQ(getnumberthreads(0, cores), cores);
  // One unit of work too few for the limit gives a single thread, not just one thread less.
  EXPECT_EQ(getnumberthreads(0, cores - 1), 1);
  EXPECT_EQ(getnumberthreads(0, 999, 1000), 1);
  EXPECT_EQ(getnumberthreads(0, 1000, 1000), cores);
}

TEST(SystemInfo, NamesTheProcessors)
{
  const int sockets = getnumbersockets();
  EXPECT_GE(getnumberlogicalprocessors(), getnumbercores());
  // One name more than there are sockets: the surplus "old" must be blanked.
  Array1<Text<64>> names(sockets + 1, "old");
  getdevicenames(names);
  for (int i = 1; i <= sockets; ++i) EXPECT_FALSE(names(i).blank());
  EXPECT_TRUE(names(sockets + 1).blank());
}
