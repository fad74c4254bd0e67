// The order in which a sparse factorisation eliminates the cells of a mesh.
#pragma once

#include "Common/src/Arrays.h"

namespace surface::direct {

// The cells that share an entry with each cell, read from a whole matrix or from its upper triangle alone. A
// pair that the whole matrix stores both ways comes twice.
Lists<int> patterngraph(int n, View1<const int> ia, View1<const int> ja, bool upper);

// The cells in an order that keeps the factors of a symmetric matrix small. neighbours(i) names the cells
// that share an entry with cell i, without i itself, and holds every pair both ways. The order depends on the
// neighbours alone, not on the threads.
Array1<int> eliminationorder(const Lists<int>& neighbours);

// The graph with its cells numbered as they stand in the order.
Lists<int> renumbered(const Lists<int>& graph, View1<const int> order);

} // namespace surface::direct
