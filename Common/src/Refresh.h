// Values that are computed when somebody asks for them.
#pragma once

namespace surface {

// Does the work unless the flag says that its result is current. For serial code.
template <class Work>
void refresh(bool& uptodate, const Work& work)
{
  if (uptodate) return;
  work();
  uptodate = true;
}

} // namespace surface
