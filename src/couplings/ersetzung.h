// What the dependent degrees of freedom are replaced by: u = T v, one block for each pair of nodes.
//
//   u1 = u2 + 3 u6       node 1 depends on node 2:    partner 2, block (1 0 0 0 0 3) in the row of its first component
//   u2 = u3              a chain: node 1 gets the short expression of u2 at once
//
// An expression with many terms is not put into others. They are eliminated in an earlier step and leave what they bring
// to the node that it belongs to, so a rigid part of m nodes that hangs on n others costs m + n, not m n.
#pragma once

#include <cstddef>
#include <vector>

namespace korvex {

struct Ersetzung {
  std::vector<int> knoten;           // the dependent nodes, step by step
  std::vector<std::size_t> schritt;  // first one of each step, and the end
  std::vector<std::size_t> anfang;   // first partner of each, and the end
  std::vector<int> partner;          // nodes that take its place, itself among them when part of it stays
  std::vector<std::size_t> block;    // for each partner the start of its block: rows of the node, columns of the partner
  std::vector<double> werte;
};

// For the graph it is made anew. The matrices that follow use the same one, unless rigid arms turn, or contacts slide a little
// (slot 118): then the graph has room for the dependent nodes as well, and each matrix gets its own.
const Ersetzung& ersetzung_des_grafen();
const Ersetzung& ersetzung_der_matrix();

}  // namespace korvex
