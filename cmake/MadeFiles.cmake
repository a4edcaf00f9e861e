# Build steps that draw or play something. They are slow and their sources seldom change, so their results are kept in a
# cache that all clones and presets share (Tools/cached.sh).
#
#     add_made_files(<step> MAKE <files> FROM <sources> [WITH <texts>] COMMAND <words> COMMENT <text>)
#
# FROM names every file that the command reads, WITH every setting that changes its results. A step runs again when a
# source changes, comes or goes. A command that begins with AssetPacker has the packer's own sources among its own.
set(PWAR_CONTENT ${CMAKE_BINARY_DIR}/content) # what the build makes of Art/, laid out like Assets/ and packed with it
file(GLOB_RECURSE packer_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/Tools/AssetPacker/[^.]*)

function(add_made_files step)
  cmake_parse_arguments(STEP "" "COMMENT" "MAKE;FROM;WITH;COMMAND" ${ARGN})
  set(tool "")
  if(STEP_COMMAND MATCHES "^AssetPacker;")
    list(POP_FRONT STEP_COMMAND tool)
    list(PREPEND STEP_COMMAND $<TARGET_FILE:AssetPacker>)
    list(APPEND STEP_FROM ${packer_sources})
  endif()

  list(JOIN STEP_FROM "\nfrom " sources)
  list(JOIN STEP_MAKE "\nmake " results)
  string(REPLACE "${CMAKE_SOURCE_DIR}/" "" sources "${sources}")
  string(REPLACE "${CMAKE_BINARY_DIR}/" "" results "${results}")
  set(step_file ${CMAKE_BINARY_DIR}/steps/${step}.txt)
  file(CONFIGURE OUTPUT ${step_file} CONTENT "from ${sources}\nmake ${results}\nwith ${STEP_WITH}\n" @ONLY)

  add_custom_command(OUTPUT ${STEP_MAKE} DEPENDS ${tool} ${step_file} ${STEP_FROM} COMMENT "${STEP_COMMENT}" VERBATIM
                     COMMAND bash ${CMAKE_SOURCE_DIR}/Tools/cached.sh ${step_file} ${STEP_COMMAND}
                     WORKING_DIRECTORY ${CMAKE_BINARY_DIR})
endfunction()
