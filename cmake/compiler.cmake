# Flags that every target shares. They must be the same everywhere, because all targets use one precompiled header.

add_compile_options(
  -Wall -Wextra -Wpedantic -Wno-unused-parameter -Wno-missing-field-initializers
  -Wno-gnu-zero-variadic-macro-arguments
  # The race is worked out and driven with the same numbers on every machine.
  -ffp-contract=off -fno-fast-math
  -fno-omit-frame-pointer)
add_link_options(-fuse-ld=lld)

if(GAME_SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-sanitize=vptr)
  add_link_options(-fsanitize=address,undefined)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # Relative paths and no time stamps: a second checkout finds what the first one compiled.
  add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
    CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()
