// Arrays and views that count from 1, first index fastest.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace surface {

// Ends the process: an index lies outside 1 to size.
[[noreturn]] void indexfault(int index, int size);

// Without SURFACE_CHECKED this does nothing, and a wrong index silently reaches other memory.
// Define the macro alike for every source file of a program, since an inline function must have
// one definition.
inline void checkindex([[maybe_unused]] int index, [[maybe_unused]] int size)
{
#ifdef SURFACE_CHECKED
  if (index < 1 || index > size) indexfault(index, size);
#endif
}

// Entries that belong to somebody else.
template <class T>
class View1 {
public:
  View1() = default;
  View1(T* first, int size) : first(first), count(size) {}
  // Converting by array pointers lets T become const T but refuses derived to base classes, where
  // the step between entries could be wrong.
  template <class U>
  requires std::is_convertible_v<U (*)[], T (*)[]> View1(const View1<U>& other)
      : first(other.data()), count(other.size())
  {
  }

  // A const view still hands out writable entries; only View1<const T> protects them.
  T& operator()(int i) const
  {
    checkindex(i, count);
    return first[std::ptrdiff_t(i) - 1];
  }
  int size() const { return count; }
  bool empty() const { return count == 0; }
  T* data() const { return first; }
  T* begin() const { return first; }
  T* end() const { return first + count; }
  void fill(const T& value) const { std::fill(begin(), end(), value); }
  // The entries from to last, counted from 1 again.
  View1 part(int from, int last) const
  {
    // Comes before the checks, so an empty range may start just past the end: part(5, 4) of four
    // entries is valid. The empty view has a null pointer.
    if (last < from) return {};
    checkindex(from, count);
    checkindex(last, count);
    // For example, part(3, 5) starts at first + 2 and holds 3 entries.
    return {first + (from - 1), last - from + 1};
  }

private:
  T* first = nullptr;
  int count = 0;
};

// Entries that lie a fixed step apart: a column of a table whose rows lie side by side, or a row of a matrix.
// With the step 0 all entries are one number.
template <class T>
class TableColumn {
public:
  TableColumn() = default;
  // The offset counts from 0 and is the place of entry 1 in the table.
  TableColumn(T* table, int offset, int rows, int step) : table(table), offset(offset), rows(rows), step(step)
  {
  }
  template <class U>
  requires std::is_convertible_v<U (*)[], T (*)[]> TableColumn(const TableColumn<U>& other)
      : TableColumn(other.table, other.offset, other.rows, other.step)
  {
  }
  template <class U>
  requires std::is_convertible_v<U (*)[], T (*)[]> TableColumn(const View1<U>& other)
      : TableColumn(other.data(), 0, other.size(), 1)
  {
  }

  T& operator()(int i) const
  {
    checkindex(i, rows);
    // The product is taken in ptrdiff_t, since row times step may exceed an int in a large table.
    return table[offset + std::ptrdiff_t(i - 1) * step];
  }
  int size() const { return rows; }
  bool empty() const { return rows == 0; }
  void fill(const T& value) const
  {
    // Goes entry by entry because the memory between the entries belongs to other columns or rows.
    for (int i = 1; i <= rows; ++i) (*this)(i) = value;
  }

private:
  // The converting constructor reads private members of TableColumn<U>, which is a different class
  // from TableColumn<T>.
  template <class>
  friend class TableColumn;
  T* table = nullptr;
  int offset = 0;
  int rows = 0;
  int step = 0;
};

// Borrowed entries, column after column without gaps, so the height is also the step from one
// column to the next.
template <class T>
class View2 {
public:
  View2() = default;
  View2(T* first, int rows, int columns) : first(first), height(rows), width(columns) {}
  template <class U>
  requires std::is_convertible_v<U (*)[], T (*)[]> View2(const View2<U>& other)
      : first(other.data()), height(other.rows()), width(other.columns())
  {
  }

  T& operator()(int i, int j) const
  {
    checkindex(i, height);
    checkindex(j, width);
    // With 3 rows, entry (2, 3) lies at 2 * 3 + 2 - 1 = 7, counted from 0.
    return first[std::ptrdiff_t(j - 1) * height + i - 1];
  }
  View1<T> column(int j) const
  {
    checkindex(j, width);
    return {first + std::ptrdiff_t(j - 1) * height, height};
  }
  TableColumn<T> row(int i) const
  {
    checkindex(i, height);
    // The step is the height: row 2 of a matrix with 3 rows has offset 1 and reaches its third
    // entry at 1 + 2 * 3 = 7.
    return {first, i - 1, width, height};
  }
  // The columns from to last, counted from 1 again.
  View2 part(int from, int last) const
  {
    // An empty part keeps the row count, unlike the empty part of a View1, which drops everything.
    if (last < from) return {first, height, 0};
    // Only last is checked here, because column(from) below checks from.
    checkindex(last, width);
    return {column(from).data(), height, last - from + 1};
  }
  int rows() const { return height; }
  int columns() const { return width; }
  T* data() const { return first; }
  void fill(const T& value) const { std::fill(first, first + std::ptrdiff_t(height) * width, value); }

private:
  T* first = nullptr;
  int height = 0;
  int width = 0;
};

// Memory of an array. Numbers come zeroed from the system, so pages that nobody writes cost nothing.
template <class T>
class Storage {
public:
  Storage() = default;
  explicit Storage(std::ptrdiff_t size) : first(create(size)) {}
  Storage(std::ptrdiff_t size, const T& value) : Storage(size)
  {
    const T zero{};
    // Memory from create is already zero, so filling it again would only touch the pages. The
    // comparison is by bytes: -0.0 differs from 0.0 and is filled in. Other types skip the
    // comparison and are always filled.
    if (!plain || std::memcmp(&value, &zero, sizeof(T)) != 0) std::fill_n(get(), size, value);
  }
  T* get() const { return first.get(); }

private:
  // Types that calloc can supply without a constructor. Both create and Release branch on this, so
  // that memory goes back the way it came.
  static constexpr bool plain = std::is_arithmetic_v<T> || std::is_enum_v<T>;
  struct Release {
    void operator()(T* memory) const
    {
      if constexpr (plain)
        std::free(memory);
      else
        delete[] memory;
    }
  };
  // Memory is never null, even for size 0, because the arrays take a null pointer to mean absent.
  static T* create(std::ptrdiff_t size)
  {
    if constexpr (plain) {
      // Asks for at least one entry, since calloc may answer null for none, which would look like
      // a failure.
      void* zeros = std::calloc(std::max<std::ptrdiff_t>(size, 1), sizeof(T));
      if (!zeros) throw std::bad_alloc();
      return static_cast<T*>(zeros);
    } else {
      return new T[size]();
    }
  }
  // Sole ownership makes Storage movable but not copyable, so the arrays copy their entries
  // themselves.
  std::unique_ptr<T[], Release> first;
};

// An array may be absent, which differs from an array without entries.
template <class T>
class Array1 {
public:
  Array1() = default;
  explicit Array1(int size) { allocate(size); }
  Array1(int size, const T& value) { allocate(size, value); }
  Array1(std::initializer_list<T> values) : Array1(int(values.size()))
  {
    std::copy(values.begin(), values.end(), begin());
  }
  Array1(const Array1& other) { *this = other; }
  // Swapping with the fresh empty array resets the other's count along with its pointer; a default
  // move would leave the count behind.
  Array1(Array1&& other) noexcept { swap(other); }
  // Copies into the present memory when the sizes agree, so that views stay good.
  Array1& operator=(const Array1& other)
  {
    if (this == &other) return *this;
    if (!other.allocated())
      release();
    else {
      // Equal counts aren't enough: an absent array and an empty one both have 0, and only the
      // latter has memory.
      if (!allocated() || count != other.count) allocate(other.count);
      std::copy(other.begin(), other.end(), begin());
    }
    return *this;
  }
  Array1& operator=(Array1&& other) noexcept
  {
    // Taking the contents out first leaves the other array absent, and brings them back when an
    // array is moved to itself. The former memory goes with old.
    Array1 old(std::move(other));
    swap(old);
    return *this;
  }

  // New memory with default values, or the same value everywhere; a size below 0 counts as 0.
  void allocate(int size)
  {
    count = std::max(size, 0);
    // The new memory exists before the old is freed, so both count toward the peak. Views of the
    // old memory no longer hold.
    memory = Storage<T>(count);
  }
  void allocate(int size, const T& value)
  {
    count = std::max(size, 0);
    memory = Storage<T>(count, value);
  }
  // Keeps the entries that fit; new ones take the value.
  void resize(int size, const T& value = T())
  {
    // An absent array goes on even for size 0, and so becomes allocated.
    if (allocated() && size == count) return;
    Array1 longer(size, value);
    // From 3 entries to 5, the first 3 move over and the last 2 keep the value. An absent array
    // has count 0 and moves nothing.
    std::move(begin(), begin() + std::min(count, longer.count), longer.begin());
    swap(longer);
  }
  void release() { Array1().swap(*this); }
  void swap(Array1& other) noexcept
  {
    std::swap(memory, other.memory);
    std::swap(count, other.count);
  }

  T& operator()(int i)
  {
    checkindex(i, count);
    return memory.get()[std::ptrdiff_t(i) - 1];
  }
  const T& operator()(int i) const
  {
    checkindex(i, count);
    return memory.get()[std::ptrdiff_t(i) - 1];
  }
  int size() const { return count; }
  bool empty() const { return count == 0; }
  // The only way to tell absent from empty, as size() is 0 for both.
  bool allocated() const { return memory.get() != nullptr; }
  T* data() { return memory.get(); }
  const T* data() const { return memory.get(); }
  T* begin() { return data(); }
  T* end() { return data() + count; }
  const T* begin() const { return data(); }
  const T* end() const { return data() + count; }
  void fill(const T& value) { std::fill(begin(), end(), value); }

  View1<T> view() { return {data(), count}; }
  View1<const T> view() const { return {data(), count}; }
  // Lets an array pass where a view is expected. Template deduction ignores such conversions, so a
  // function template that deduces T from a View1 parameter needs view() spelled out.
  operator View1<T>() { return view(); }
  operator View1<const T>() const { return view(); }

private:
  Storage<T> memory;
  int count = 0;
};

// An owning matrix in the layout of View2, with the same difference between absent and empty as
// Array1. Indexing, columns and rows go through view(), which keeps layout and checks in one
// place.
template <class T>
class Array2 {
public:
  Array2() = default;
  Array2(int rows, int columns, const T& value = T()) { allocate(rows, columns, value); }

  void allocate(int rows, int columns, const T& value = T())
  {
    height = std::max(rows, 0);
    width = std::max(columns, 0);
    // Widened before multiplying: 50000 rows by 50000 columns exceed an int.
    memory = Storage<T>(std::ptrdiff_t(height) * width, value);
  }
  void release() { *this = Array2(); }

  Array2(const Array2& other) { *this = other; }
  Array2(Array2&& other) noexcept { swap(other); }
  Array2& operator=(const Array2& other)
  {
    if (this == &other) return *this;
    if (!other.allocated())
      release();
    else {
      // Compares both dimensions, as 2 by 3 and 3 by 2 hold equally many entries in different
      // places.
      if (!allocated() || height != other.height || width != other.width) allocate(other.height, other.width);
      std::copy(other.data(), other.data() + std::ptrdiff_t(height) * width, data());
    }
    return *this;
  }
  Array2& operator=(Array2&& other) noexcept
  {
    Array2 old(std::move(other));
    swap(old);
    return *this;
  }
  void swap(Array2& other) noexcept
  {
    std::swap(memory, other.memory);
    std::swap(height, other.height);
    std::swap(width, other.width);
  }

  T& operator()(int i, int j) { return view()(i, j); }
  const T& operator()(int i, int j) const { return view()(i, j); }
  View1<T> column(int j) { return view().column(j); }
  View1<const T> column(int j) const { return view().column(j); }
  TableColumn<T> row(int i) { return view().row(i); }
  TableColumn<const T> row(int i) const { return view().row(i); }
  int rows() const { return height; }
  int columns() const { return width; }
  bool allocated() const { return memory.get() != nullptr; }
  T* data() { return memory.get(); }
  const T* data() const { return memory.get(); }
  void fill(const T& value) { view().fill(value); }

  View2<T> view() { return {data(), height, width}; }
  View2<const T> view() const { return {data(), height, width}; }
  operator View2<T>() { return view(); }
  operator View2<const T>() const { return view(); }

private:
  Storage<T> memory;
  int height = 0;
  int width = 0;
};

// Many short lists in one flat array: list i holds the items from start(i) to start(i + 1) - 1.
template <class T>
struct Lists {
  // Has one entry more than there are lists; the last one is the number of items plus 1.
  Array1<int> start;
  Array1<T> items;

  Lists() = default;
  // Room for lists of the given lengths.
  explicit Lists(View1<const int> lengths) : start(lengths.size() + 1, 1)
  {
    // Lengths 2, 0, 3 give the starts 1, 3, 3, 6 and thus 5 items. Lengths must not be negative.
    for (int i = 1; i <= lengths.size(); ++i) start(i + 1) = start(i) + lengths(i);
    items.allocate(start(lengths.size() + 1) - 1);
  }
  // Default-made lists have no start entries at all, which would give -1.
  int size() const { return std::max(start.size() - 1, 0); }
  int length(int i) const { return start(i + 1) - start(i); }
  // An empty list asks for a part that ends before it starts, such as 3 to 2, and gets an empty
  // view.
  View1<T> operator()(int i) { return items.view().part(start(i), start(i + 1) - 1); }
  View1<const T> operator()(int i) const { return items.view().part(start(i), start(i + 1) - 1); }
};

} // namespace surface
