#pragma once

#include "engine/core/stream.h"

namespace Tavren::Utils {

// Gives later subscribers what came since the last Clear; present ones go on hearing.
template <class T>
using ReplaySubjectClearable = Engine::ReplaySubject<T>;

}
