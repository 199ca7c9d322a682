# Flags that every target shares. They must be the same everywhere, because all targets use one precompiled header.

include(CheckLinkerFlag)

find_program(CCACHE ccache)
if(CCACHE)
  # Relative paths and no time stamps: a second checkout finds what the first one compiled.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
    CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

set(shared_flags
  -pthread
  # The race is worked out and driven with the same numbers on every machine.
  -ffp-contract=off -fno-fast-math
  -fno-omit-frame-pointer -fdebug-compilation-dir=.)
if(GAME_SANITIZE)
  list(APPEND shared_flags -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-sanitize=vptr)
  check_linker_flag(CXX -fsanitize=address,undefined HAS_SANITIZERS)
  if(NOT HAS_SANITIZERS)
    message(FATAL_ERROR "${CMAKE_CXX_COMPILER} has no sanitizers. They are in a package such as compiler-rt.")
  endif()
  add_link_options(-fsanitize=address,undefined)
  # Tests refuse new warnings of the version that CI has; later ones have others. Players' builds refuse none.
  if(CMAKE_CXX_COMPILER_VERSION VERSION_LESS 20)
    set(CMAKE_COMPILE_WARNING_AS_ERROR ON)
  endif()
endif()
check_linker_flag(CXX -fuse-ld=lld HAS_LLD)
if(HAS_LLD)
  add_link_options(-fuse-ld=lld)  # the quicker one
endif()

# The standard library, precompiled once. Made from nothing but names, so that it comes out the same in every
# checkout; CMake's own precompiled headers hold the checkout's path and keep the cache from being shared.
set(standard_headers algorithm array cmath concepts coroutine cstddef cstdint exception functional initializer_list
  limits map memory optional span string string_view tuple type_traits typeindex unordered_map utility vector)
list(TRANSFORM standard_headers PREPEND "-include;" OUTPUT_VARIABLE include_flags)
string(TOUPPER "${CMAKE_BUILD_TYPE}" build_type)
separate_arguments(build_flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${build_type}}")
# What one version of the compiler has precompiled, another can't read, and dates of files don't tell: tools/setup.sh
# compares this text.
execute_process(COMMAND ${CMAKE_CXX_COMPILER} --version OUTPUT_VARIABLE compiler_version)
file(GENERATE OUTPUT compiler.txt CONTENT "${compiler_version}")
add_custom_command(OUTPUT standard.pch
  COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 ${build_flags} ${shared_flags} -fpch-instantiate-templates
    -Xclang -fno-pch-timestamp ${include_flags} -x c++-header /usr/include/stdc-predef.h -o standard.pch
  DEPENDS "${CMAKE_BINARY_DIR}/compiler.txt"
  COMMENT "Precompiling the standard library" VERBATIM)
add_custom_target(standard_library DEPENDS standard.pch)

add_compile_options(${shared_flags}
  -Wall -Wextra -Wpedantic -Wno-unused-parameter -Wno-missing-field-initializers -Wno-gnu-zero-variadic-macro-arguments
  # Precompiled, the standard library's own use of what it deprecates in std::stable_sort is taken for ours.
  -Wno-deprecated-declarations
  # Ninja compiles from the top of the build folder.
  "SHELL:-include-pch standard.pch" "SHELL:-Xclang -fno-pch-timestamp")
