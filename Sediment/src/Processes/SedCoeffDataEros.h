// Erosion, slug/(ft2 s). A class's potential is what a bed of nothing else would give; its rate is the
// potential times its fraction of the active layer.
#pragma once

namespace surface {

struct sedcoeffdatatype;
struct sedcontroltype;
struct sedgrainstype;
struct sedsetuptype;

namespace sedcoeffdatamodule {

// Once in a step, after the deposition: the potentials, then the rates. Mud gets a higher deposition
// coefficient where its erosion would else fill the water beyond the largest concentration.
void computesedcoeffdataerostot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
// The rates, from the present fractions. Over a hard bottom a step takes no more than there is, and the
// potentials are scaled down with the rates.
void computesedcoeffdataerosratetot(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                    const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);

namespace sedcoeffdataerosmodule {

// By the flow, under water.
void computesedcoeffdataerospottotwet(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol, const sedsetuptype& sedsetup);
// By rain and its runoff, on dry ground.
void computesedcoeffdataerospottotdry(sedcoeffdatatype& sedcoeffdata, const sedgrainstype& sedgrains,
                                      const sedcontroltype& sedcontrol);
// By flow and rain together, by each sub-region's wet fraction.
void computesedcoeffdataerospottot(sedcoeffdatatype& sedcoeffdata);

} // namespace sedcoeffdataerosmodule
} // namespace sedcoeffdatamodule
} // namespace surface
