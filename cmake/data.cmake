add_custom_target(game_data ALL)

# tw_data(NAME OUTPUT files… COMMAND … DEPENDS …): one build step that generates data. Commands run in the project's
# folder.
function(tw_data name)
  cmake_parse_arguments(PARSE_ARGV 1 tw "" "" "OUTPUT;COMMAND;DEPENDS")
  list(TRANSFORM tw_OUTPUT PREPEND ${CMAKE_SOURCE_DIR}/)
  list(TRANSFORM tw_COMMAND REPLACE "^&&$" COMMAND)  # VERBATIM would quote it. Without that, a folder "game (copy)" fails
  add_custom_command(OUTPUT ${tw_OUTPUT} COMMAND ${tw_COMMAND} DEPENDS ${tw_DEPENDS} VERBATIM
                     WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Data: ${name}")
  add_custom_target(data_${name} DEPENDS ${tw_OUTPUT})
  add_dependencies(game_data data_${name})
endfunction()

# A version of four numbers: downloads belong to one version of the program.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/rules/lobby/GameVersion.h)
file(STRINGS ${CMAKE_SOURCE_DIR}/rules/lobby/GameVersion.h game_version REGEX "return \"")
string(REGEX MATCH "[0-9.]+" game_version "${game_version}")
file(CONFIGURE OUTPUT ${CMAKE_SOURCE_DIR}/build/assets/PackageVersion.txt CONTENT "${game_version}.0\n")

tw_program(tablepack tools/tablepack tables)
tw_program(tableshow tools/tableshow tables)
file(GLOB sheets CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/tables/*.tsv)
set(weapons build/data/weapons/StdFightProp.weapons.tsv build/data/weapons/StdFightConvert.weapons.tsv
    build/data/weapons/StdEquip.weapons.tsv build/data/weapons/StdExpend.weapons.tsv
    build/data/weapons/StdEquipSkill.weapons.tsv build/data/weapons/StdBreak.weapons.tsv
    build/data/weapons/StdEquipGroup.weapons.tsv build/data/weapons/StdItem.versions.tsv
    build/data/weapons/StdUnlockFightprop.weapons.tsv)
list(TRANSFORM weapons PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE weapon_sheets)
file(GLOB shops CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/tables/StdShopCommonItem*.tsv)
tw_data(weapons OUTPUT ${weapons}
  COMMAND python3 tools/weapons.py data/tables build/data/weapons
  DEPENDS ${CMAKE_SOURCE_DIR}/tools/weapons.py ${CMAKE_SOURCE_DIR}/tools/sheets.py ${CMAKE_SOURCE_DIR}/data/tables/weapons/weapons.tsv
    ${CMAKE_SOURCE_DIR}/data/tables/StdItem.weapons.tsv ${shops})
set(vehicles StdVehicle StdFightProp StdFightparts StdVehiclePropScore StdPartsPropScore StdEquipSlot StdVehicleArm
    StdVehicleSkill StdResearchTree StdItem)
list(TRANSFORM vehicles REPLACE "(.+)" "build/data/vehicles/\\1.vehicles.tsv")
list(TRANSFORM vehicles PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE vehicle_sheets)
tw_data(vehicles OUTPUT ${vehicles}
  COMMAND python3 tools/vehicles.py data/tables build/data/vehicles
  DEPENDS ${CMAKE_SOURCE_DIR}/tools/vehicles.py ${CMAKE_SOURCE_DIR}/tools/sheets.py ${CMAKE_SOURCE_DIR}/data/tables/vehicles/vehicles.tsv
    ${CMAKE_SOURCE_DIR}/data/tables/weapons/weapons.tsv ${CMAKE_SOURCE_DIR}/data/tables/StdVehicle.tsv
    ${CMAKE_SOURCE_DIR}/data/tables/StdFightparts.tsv ${CMAKE_SOURCE_DIR}/data/tables/StdScience.tsv)
file(GLOB_RECURSE texts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/texts/*.tsv ${CMAKE_SOURCE_DIR}/data/texts/languages.txt
     ${CMAKE_SOURCE_DIR}/data/texts/thai_words.txt)
# Also depends on the folder itself, because sheets may have been deleted.
tw_data(tables
  OUTPUT build/assets/Datas/metadata.bytes build/assets/Datas/metadata_version.bytes build/data/tables/manifest.bytes
  COMMAND tablepack data/tables data/texts build/assets/Datas build/data/tables
    ${weapons} ${vehicles} build/assets/Maps/Level02_fresh/StdArenaGuidePos.tsv  # generated from the map's source
  DEPENDS tablepack ${CMAKE_SOURCE_DIR}/data/tables ${sheets} ${weapon_sheets} ${vehicle_sheets} ${texts}
    ${CMAKE_SOURCE_DIR}/build/data/mapgen.done)
add_dependencies(game_data tableshow)  # prints packed tables

tw_data(maskwords OUTPUT build/assets/Datas/mask_word_content_tree.bytes
  COMMAND python3 tools/maskwords.py data/texts/mask_words.txt build/assets/Datas/mask_word_content_tree.bytes
  DEPENDS ${CMAKE_SOURCE_DIR}/tools/maskwords.py ${CMAKE_SOURCE_DIR}/data/texts/mask_words.txt)

tw_data(points OUTPUT build/assets/Datas/GamePoint.bytes
  COMMAND python3 tools/points.py data/points.tsv build/assets/Datas/GamePoint.bytes
  DEPENDS ${CMAKE_SOURCE_DIR}/tools/points.py ${CMAKE_SOURCE_DIR}/data/points.tsv)

tw_data(texts
  OUTPUT build/assets/Datas/Languages/Language_English.bytes
  COMMAND python3 tools/texts.py pack build/assets
  DEPENDS ${CMAKE_SOURCE_DIR}/tools/texts.py ${CMAKE_SOURCE_DIR}/data/texts ${texts})

# Models, maps and sounds: generated again when their sources or generators change, but not with every change of the
# engine. tw_content(NAME [FOLDER]): the program tools/NAME generates assets from the files in data/FOLDER. All
# checkouts share a cache of the results.
function(tw_fast target)  # optimised in every build, because generating takes minutes
  target_compile_options(${target} PRIVATE -O2 -fno-sanitize=all)
  set_target_properties(${target} PROPERTIES OWN_OPTIONS ON)
endfunction()
tw_library(modelling tools/modelling)
target_link_libraries(modelling PUBLIC engine)
tw_fast(modelling)
function(tw_content name)
  tw_program(${name} tools/${name} modelling sndfile)
  tw_fast(${name})
  list(TRANSFORM ARGN PREPEND data/ OUTPUT_VARIABLE sources)
  set(depends "")
  foreach(folder ${sources} tools/${name} tools/modelling)
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*)
    list(APPEND depends ${found})
  endforeach()
  tw_data(${name} OUTPUT build/data/${name}.done DEPENDS ${depends} ${CMAKE_SOURCE_DIR}/tools/generate.py
    COMMAND python3 tools/generate.py ${name} $<TARGET_FILE:${name}> ${sources} &&
            ${CMAKE_COMMAND} -E touch build/data/${name}.done)
endfunction()
tw_content(vehiclegen vehicles)
tw_content(mapgen maps)
tw_content(roomgen rooms)
tw_content(soundgen)
tw_content(effectgen)
tw_program(sceneshot tools/sceneshot engine_gl game)  # renders maps and models
add_dependencies(sceneshot game_data)
# Where vehicles can drive, for the server. Measured again after changes to maps or to how it is measured.
tw_program(waygen tools/waygen game)
file(GLOB maps CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/maps/*.txt)
list(TRANSFORM maps REPLACE ".*/(.+).txt" "build/assets/Maps/\\1/Ways.txt")
tw_data(ways OUTPUT ${maps}
  COMMAND $<TARGET_FILE:waygen> data/maps build/assets
  DEPENDS ${CMAKE_SOURCE_DIR}/build/data/mapgen.done ${CMAKE_SOURCE_DIR}/build/data/effectgen.done
    ${CMAKE_SOURCE_DIR}/build/data/vehiclegen.done ${CMAKE_SOURCE_DIR}/tools/waygen/main.cpp
    ${CMAKE_SOURCE_DIR}/battle/movement/PathFinder.cpp ${CMAKE_SOURCE_DIR}/rules/battle/WayGrid.cpp)
tw_program(filmer tools/filmer app localserver rig)  # records the game's films; only built on request
set_target_properties(filmer PROPERTIES EXCLUDE_FROM_ALL ON)

# Packs updates for installed games.
tw_library(publishing tools/publisher EXCEPT /main.cpp$)
target_link_libraries(publishing PUBLIC game)
add_executable(publisher EXCLUDE_FROM_ALL tools/publisher/main.cpp)
target_link_libraries(publisher PRIVATE publishing localserver)
tw_compile(publisher)

# Packs the graphs of computer-controlled vehicles, and the boards of the board game.
tw_library(graphdesign tools/graphpack EXCEPT /main.cpp$)
target_link_libraries(graphdesign PUBLIC game)
add_executable(graphpack tools/graphpack/main.cpp)
target_link_libraries(graphpack PRIVATE graphdesign)
tw_compile(graphpack)
file(GLOB designs CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/ai/*.txt)
tw_data(graphs OUTPUT build/data/graphs.done DEPENDS graphpack ${CMAKE_SOURCE_DIR}/data/ai ${designs}
  COMMAND graphpack data/ai build/assets/AI && ${CMAKE_COMMAND} -E touch build/data/graphs.done)
file(GLOB boards CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/data/boards/*.txt)
tw_data(boards OUTPUT build/data/boards.done DEPENDS graphpack ${boards}
  COMMAND graphpack data/boards build/assets/RichMan plain && ${CMAKE_COMMAND} -E touch build/data/boards.done)

# Programs that attack the game and its server (tools/attacks/README.md), built by `ninja attacks`.
add_custom_target(attacks)
file(GLOB attacks CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/attacks/*.cpp)
foreach(source ${attacks})
  cmake_path(GET source STEM name)
  file(GLOB parts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/attacks/${name}/*.cpp)
  add_executable(attack_${name} EXCLUDE_FROM_ALL ${source} ${parts})
  target_link_libraries(attack_${name} PRIVATE app rig sqlite3)
  tw_compile(attack_${name})
  add_dependencies(attack_${name} tarskwar-server game_data)
  add_dependencies(attacks attack_${name})
endforeach()
