# Tests/ repeats the tree. All tests of a storey are one program, run as several processes side by side.
enable_testing()
set(PWAR_ONLY_TESTS "." CACHE STRING "Compile only the test files whose path matches this expression")
find_package(GTest REQUIRED)
pkg_check_modules(libssl REQUIRED IMPORTED_TARGET libssl)

# No whole path, which a space would end: the sanitizer looks for the file from the program's folder.
file(RELATIVE_PATH suppressions ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR}/Tests/Support/thread_sanitizer.txt)
set(thread_options TSAN_OPTIONS=suppressions=${suppressions})

# Files named *PictureTest.cpp draw through OpenGL. Drivers leak, so leaks are hunted in the other programs only.
# So are wrong orders of locks: the thread sanitizer's search for them breaks off on the software renderer's own locks.
function(add_test_program name processes)
  if(NOT ARGN)
    return()
  endif()
  add_executable(${name} ${ARGN} ${CMAKE_SOURCE_DIR}/Tests/Support/TestMain.cpp)
  group_by_folder(${name})
  target_sees(${name} Tests Tools Game Framework Platform)
  target_link_libraries(${name} PRIVATE Scenes LocalOnlineService LocalMatchmaker
                                        GTest::gmock PkgConfig::lua5_3_c__ PkgConfig::libzip
    PkgConfig::libssl PkgConfig::libcrypto PkgConfig::libpng PkgConfig::libjpeg PkgConfig::tinyxml2 PkgConfig::zlib
    PkgConfig::libcurl)
  math(EXPR last "${processes} - 1")
  foreach(process RANGE ${last})
    add_test(NAME ${name}.${process} COMMAND ${name} --gtest_brief=1)
    set_tests_properties(${name}.${process} PROPERTIES TIMEOUT 900 ENVIRONMENT
      "GTEST_TOTAL_SHARDS=${processes};GTEST_SHARD_INDEX=${process};${thread_options}")
    if(name STREQUAL PictureTests)
      set_property(TEST ${name}.${process} APPEND PROPERTY ENVIRONMENT
        "ASAN_OPTIONS=detect_leaks=0" "${thread_options}:detect_deadlocks=0"
        SDL_NO_SIGNAL_HANDLERS=1) # else Ctrl+C would be a click on the window's cross, which no test reads
    endif()
  endforeach()
endfunction()

set(picture_tests "")
foreach(storey Platform Framework Game)
  file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/${storey}/[^.]*Test.cpp)
  list(FILTER tests INCLUDE REGEX "${PWAR_ONLY_TESTS}")
  set(plain_tests ${tests})
  list(FILTER plain_tests EXCLUDE REGEX "PictureTest.cpp$")
  list(FILTER tests INCLUDE REGEX "PictureTest.cpp$")
  list(APPEND picture_tests ${tests})
  add_test_program(${storey}Tests 8 ${plain_tests})
endforeach()
add_test_program(PictureTests 8 ${picture_tests})

# The parts of the program's entry are tried with it, and the program itself is started.
file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/Program/[^.]*Test.cpp)
file(GLOB entry CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Program/[^.]*.cpp)
list(REMOVE_ITEM entry ${CMAKE_SOURCE_DIR}/Program/main.cpp)
add_test_program(ProgramTests 2 ${tests} ${entry})
target_sees(ProgramTests Program)
target_link_libraries(ProgramTests PRIVATE Boost::program_options)
add_dependencies(ProgramTests PlimbWars assets)

# Two games play together, one on each connection manager. The longer trials are run by hand: see Tools/CoopTrial/.
add_test(NAME CoopTrial COMMAND CoopTrial --code --newer-guest --rounds 2)
set_tests_properties(CoopTrial PROPERTIES TIMEOUT 900 ENVIRONMENT "${thread_options}:detect_deadlocks=0")
