// Fall velocities and Toffaleti's transport in single precision, in ft, s and degrees Fahrenheit.
#pragma once

#include "Common/src/Arrays.h"

namespace surface::sedimentlibrarykvt {

// Fall velocity by the first method that is chosen: Rubey, Toffaleti's table, Dietrich; else, and beyond the
// table's diameters, by van Rijn.
float sedlibfallvelocity(float d_si, float h2o_kin_visc, float temperature, float g_spec_g, bool is_rubey,
                         bool is_toffaleti, bool is_van_rijn, bool is_dietrich);

// Short tons per day over the whole width.
struct toffaletiload {
  float c_l_i = 0; // concentration of the lower zone
  float g_total = 0;
  float g_ss_load_u = 0; // upper, middle and lower zone of the suspension
  float g_ss_load_m = 0;
  float g_ss_load_l = 0;
  float g_ss_load_b = 0; // bed zone
};
// Load of one class that makes up the fraction p_i of the bed. Without is_use_shear the shear velocity
// follows from depth and slope. With is_toffaleti_mpm the bed load g_mpm of another formula counts where it
// is larger, or the bed zone reaches into the lower one.
toffaletiload sedlibtoffaleti(float d_si, float d_65, float p_i, float vel, float width, float slope,
                              float hyd_rad, float fall_vel, float h2o_kin_visc, float temperature,
                              float& shear_vel, bool is_use_shear, float g_mpm = 0,
                              bool is_toffaleti_mpm = false, bool is_toffaleti_mpm_qiv6 = false,
                              bool is_toffaleti_limit = true, float transport_factor = 1);

struct tableplace {
  int n = 1;         // first entry that is not below the value, or one more than there are
  bool onpt = false; // that entry is the value
};
tableplace sedlibfindcount(View1<const float> ar, float st);

// On the straight line through two points.
float sedlibinterpolate(float x1, float x2, float stx, float y1, float y2);
// Between four corners; vij belongs to xi and yj.
float sedlibdoubleinterpolate(float x1, float x2, float x, float y1, float y2, float y, float v11, float v12,
                              float v21, float v22);
// In a table; the first and the last interval go on beyond it.
float sedlibarrayinterpolate(View1<const float> st_a, View1<const float> el_a, float st);

} // namespace surface::sedimentlibrarykvt
