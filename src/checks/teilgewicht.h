// Own weight that ends inside a part: the way of picking elements stays from dialog to dialog, and one that suits a pressure
// takes only what lies behind a face.
#pragma once

namespace korvex {

void teilgewicht_melden();

}  // namespace korvex
