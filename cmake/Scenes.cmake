# The scenes of Tests/Scenes/ and what plays them. Viewer, tests and benchmarks link the objects themselves: from
# a library the linker would leave out the scenes, which nobody calls by name.
file(GLOB scenes CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/Scenes/[^.]*.cpp)
file(GLOB scene_support CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tests/Support/[^.]*.cpp)
list(REMOVE_ITEM scene_support ${CMAKE_SOURCE_DIR}/Tests/Support/TestMain.cpp)
set_source_files_properties(${CMAKE_SOURCE_DIR}/Tests/Support/BuildPaths.cpp PROPERTIES COMPILE_DEFINITIONS
  "PWAR_SOURCE_DIR=\"${CMAKE_SOURCE_DIR}\";PWAR_BUILD_DIR=\"${CMAKE_BINARY_DIR}\"")
add_library(Scenes OBJECT ${scenes} ${scene_support})
group_by_folder(Scenes)
target_sees(Scenes Tests Game Framework Platform)
target_link_libraries(Scenes PUBLIC Game PkgConfig::libpng PkgConfig::libjpeg)
add_dependencies(Scenes assets)
