/*
 * Gives grain fall velocities by a choice of methods and turns Toffaleti's zone transports into
 * loads of one grain class over the whole width. Both rest on formulas of sedimentlibrarymodule,
 * which are called here in feet and seconds. The fall velocity table is read by a search for the
 * interval and a linear interpolation in two directions, and the same search and interpolation
 * also serve callers with tables of their own.
 */
#include "Sediment/src/Formulas/SedimentLibraryKvt.h"

#include "Sediment/src/Formulas/SedimentLibraryFallVelocity.h"
#include "Sediment/src/Formulas/SedimentLibraryToffaleti.h"

#include <algorithm>

namespace surface::sedimentlibrarykvt {

using sedimentlibrarymodule::column;

namespace {

constexpr double gravity = 32.087687;

// Toffaleti's fall velocities, by diameter and temperature.
constexpr int N_D_MAX = 8;
constexpr int N_TEMP_MAX = 12;
constexpr float D_A[N_D_MAX] = {0.00029f, 0.00058f, 0.00116f, 0.00232f, 0.00464f, 0.00927f, 0.0185f, 0.0371f};
constexpr float TEMP_A[N_TEMP_MAX] = {35, 40, 45, 50, 55, 60, 65, 70, 75, 80, 85, 90};
// A row for each diameter of D_A, a column for each temperature of TEMP_A. From 0.00927 ft on,
// temperature makes no difference.
constexpr float W_A[N_D_MAX][N_TEMP_MAX] = {
    {0.013f, 0.014f, 0.016f, 0.017f, 0.018f, 0.020f, 0.021f, 0.022f, 0.024f, 0.025f, 0.026f, 0.027f},
    {0.045f, 0.048f, 0.052f, 0.055f, 0.059f, 0.062f, 0.065f, 0.069f, 0.072f, 0.075f, 0.078f, 0.080f},
    {0.130f, 0.136f, 0.142f, 0.147f, 0.153f, 0.158f, 0.165f, 0.171f, 0.177f, 0.183f, 0.188f, 0.196f},
    {0.305f, 0.316f, 0.323f, 0.331f, 0.340f, 0.347f, 0.354f, 0.361f, 0.366f, 0.373f, 0.381f, 0.390f},
    {0.590f, 0.600f, 0.609f, 0.618f, 0.626f, 0.633f, 0.640f, 0.647f, 0.655f, 0.660f, 0.665f, 0.670f},
    {1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f, 1.00f},
    {1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f, 1.41f},
    {1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f, 1.95f}};

// The entry before the value, such that another one follows.
int intervalof(View1<const float> table, float value)
{
  const tableplace place = sedlibfindcount(table, value);
  // Both ends are held inside, so that entry i + 1 exists: 52 degrees gives 4, the interval from
  // 50 to 55, while 90 and above give 11, the last interval.
  return std::clamp(place.onpt ? place.n : place.n - 1, 1, table.size() - 1);
}

float tablevelocity(float d, float temperature)
{
  // The table ends at 90, so up to 100 the last interval is prolonged: the finest grain gets 0.029
  // at 100 degrees, after 0.026 at 85 and 0.027 at 90.
  const float t = atmost(atleast(temperature, 35.0f), 100.0f);
  const int i = intervalof(column(D_A), d);
  const int j = intervalof(column(TEMP_A), t);
  const float* smaller = &W_A[i - 1][j - 1];
  const float* larger = &W_A[i][j - 1];
  return sedlibdoubleinterpolate(TEMP_A[j - 1], TEMP_A[j], t, D_A[i - 1], D_A[i], d, smaller[0], larger[0],
                                 smaller[1], larger[1]);
}

// Dietrich (1982) as fitted by Parker, in m and s.
double dietrichvelocity(double d, double vk, double s)
{
  // Needs s above 1 and a positive d, as the logarithm below takes this velocity times d / vk, the
  // grain's Reynolds number.
  const double scale = std::sqrt((s - 1) * 9.81 * d);
  const double l = std::log(scale * d / vk);
  return scale * std::exp(-2.891394 + l * (0.95296 + l * (-0.056835 + l * (-0.002892 + l * 0.000245))));
}

} // namespace

float sedlibfallvelocity(float d_si, float h2o_kin_visc, float temperature, float g_spec_g, bool is_rubey,
                         bool is_toffaleti, bool, bool is_dietrich)
{
  // With water's density set to 1, the specific gravity can stand as the grain's density.
  const sedwater water{gravity, 1, h2o_kin_visc};
  const sedgrain grain{d_si, g_spec_g};
  if (is_rubey) return float(sedimentlibrarymodule::sed_fallvel_grain_rubey(water, grain));
  // A diameter outside the table falls through to the tests below, so Dietrich takes it if he is
  // chosen as well.
  if (is_toffaleti && d_si >= D_A[0] && d_si <= D_A[N_D_MAX - 1]) return tablevelocity(d_si, temperature);
  if (is_dietrich)
    return float(3.28084 * dietrichvelocity(metresperfoot * d_si, squaremetres * h2o_kin_visc, g_spec_g));
  return float(sedimentlibrarymodule::vanrijnfallvelocity(water, grain, 0.0003281f, 0.003281f));
}

toffaletiload sedlibtoffaleti(float d_si, float d_65, float p_i, float vel, float width, float slope,
                              float hyd_rad, float fall_vel, float h2o_kin_visc, float temperature,
                              float& shear_vel, bool is_use_shear, float g_mpm, bool is_toffaleti_mpm,
                              bool is_toffaleti_mpm_qiv6, bool is_toffaleti_limit, float transport_factor)
{
  // The caller's variable is overwritten here, even if the load then turns out to be zero.
  if (!is_use_shear) shear_vel = float(std::sqrt(gravity * hyd_rad * slope));
  if (shear_vel < 1e-4f) return {};
  auto zones = sedimentlibrarymodule::computetoffaletizones(d_si, d_65, vel, slope, hyd_rad, fall_vel,
                                                            h2o_kin_visc, temperature, shear_vel);
  // The bed zone is two diameters thick and the lower zone ends at hyd_rad / 11.24. With a radius
  // of 1.124 ft that is 0.1 ft, so grains above 0.05 ft reach through it.
  const bool intolower = 2 * d_si > hyd_rad / 11.24f;
  double scale = double(p_i) * width;
  toffaletiload load;
  load.c_l_i = float(zones.conc);
  load.g_ss_load_b = float(scale * zones.bed);
  // g_mpm is compared with a load already scaled by p_i and width, so it has to come for this
  // class's share and the whole width.
  if (is_toffaleti_mpm && (intolower || g_mpm > load.g_ss_load_b)) {
    load.g_ss_load_b = atleast(g_mpm, 0.0f);
    if (!is_toffaleti_mpm_qiv6) zones.lower += zones.uncapped;
  }
  // Clears the three suspended zones only. It has to follow the bed load, which was scaled before
  // and stays.
  if (is_toffaleti_limit && (shear_vel < 0.4f * fall_vel || intolower)) scale = 0;
  load.g_ss_load_l = float(scale * zones.lower);
  load.g_ss_load_m = float(scale * zones.middle);
  load.g_ss_load_u = float(scale * zones.upper);
  const float total = load.g_ss_load_l + load.g_ss_load_m + load.g_ss_load_u + load.g_ss_load_b;
  // transport_factor acts on the total alone, so the zones need not add up to it. The cap keeps
  // the result within a float's range.
  load.g_total = atmost(atleast(transport_factor * total, 0.0f), 9.99e37f);
  return load;
}

tableplace sedlibfindcount(View1<const float> ar, float st)
{
  // The table has to ascend. The end is tested before the entry is read, since a value above all
  // entries finds none.
  const float* found = std::lower_bound(ar.begin(), ar.end(), st);
  return {int(found - ar.begin()) + 1, found != ar.end() && *found == st};
}

float sedlibinterpolate(float x1, float x2, float stx, float y1, float y2)
{
  // Two points at the same x have no slope between them, so their mean is taken.
  return x1 == x2 ? 0.5f * (y1 + y2) : y2 + (x2 - stx) * (y2 - y1) / (x1 - x2);
}

float sedlibdoubleinterpolate(float x1, float x2, float x, float y1, float y2, float y, float v11, float v12,
                              float v21, float v22)
{
  return sedlibinterpolate(y1, y2, y, sedlibinterpolate(x1, x2, x, v11, v21),
                           sedlibinterpolate(x1, x2, x, v12, v22));
}

float sedlibarrayinterpolate(View1<const float> st_a, View1<const float> el_a, float st)
{
  const tableplace place = sedlibfindcount(st_a, st);
  if (place.onpt) return el_a(place.n);
  // Picks the upper end of an interval, so the table needs two entries. With three, a value below
  // the first has n = 1 and uses k = 2; one beyond the last has n = 4 and uses k = 3.
  const int k = std::min(st_a.size(), std::max(place.n, 2));
  return sedlibinterpolate(st_a(k - 1), st_a(k), st, el_a(k - 1), el_a(k));
}

} // namespace surface::sedimentlibrarykvt
