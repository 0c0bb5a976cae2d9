# Targets are made from what the folders hold: whoever adds a file or a tool changes nothing here.

# find_sources(RESULT FOLDER [INCLUDE|EXCLUDE regex]): the files at any depth, looked up again at each build.
# A main.cpp or NAME_main.cpp belongs to a program of its own.
function(find_sources result folder)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS
         ${PROJECT_SOURCE_DIR}/${folder}/*.cpp ${PROJECT_SOURCE_DIR}/${folder}/*.h ${PROJECT_SOURCE_DIR}/${folder}/*.qrc)
    list(FILTER files EXCLUDE REGEX "[/_]main\\.cpp$")
    if(ARGN)
        list(FILTER files ${ARGV2} REGEX ${ARGV3})
    endif()
    set(${result} ${files} PARENT_SCOPE)
endfunction()

# add_code(NAME SOURCES file... USES library... HIDES library...): a static library; only a name to link while there is
# no .cpp file. What it hides, none of its headers includes.
function(add_code name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "SOURCES;USES;HIDES")
    if(arg_SOURCES MATCHES "\\.cpp(;|$)")
        add_library(${name} STATIC ${arg_SOURCES})
        # moc looks for new headers only after a file that it knows has changed: so it gets to know the list of files.
        file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/sources/${name}.cmake CONTENT "# ${arg_SOURCES}\n")
        include(${CMAKE_BINARY_DIR}/sources/${name}.cmake)
        target_link_libraries(${name} PUBLIC ${arg_USES} PRIVATE ${arg_HIDES})
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${arg_USES})
    endif()
endfunction()

# add_room(NAME USES library... HIDES library...): the library of src/NAME.
function(add_room name)
    find_sources(sources src/${name})
    add_code(${name} SOURCES ${sources} ${ARGN})
endfunction()

# embed_file(LIBRARY NAME FILE): adds the function std::string_view App::NAME(), which returns the file's bytes.
function(embed_file library name file)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
    file(READ ${PROJECT_SOURCE_DIR}/${file} digits HEX)
    string(REGEX REPLACE "(..)" "\\\\x\\1" bytes ${digits})
    set(source ${CMAKE_BINARY_DIR}/embedded/${name}.cpp)
    file(CONFIGURE OUTPUT ${source} CONTENT "#include <string_view>
using namespace std::literals;
namespace App { std::string_view ${name}() { return \"${bytes}\"sv; } }\n")
    target_sources(${library} PRIVATE ${source})
endfunction()

# Every tool, a folder of src/tools, has two libraries: TOOL with its process, and TOOL_windows with the files that
# may use Qt, known by their names.
set(WINDOW_FILE "_(form|frame|dialog)(_test)?\\.(cpp|h)$")
file(GLOB TOOLS CONFIGURE_DEPENDS LIST_DIRECTORIES true RELATIVE ${PROJECT_SOURCE_DIR}/src/tools
     ${PROJECT_SOURCE_DIR}/src/tools/*)

function(add_tool_processes)
    foreach(tool IN LISTS TOOLS)
        find_sources(sources src/tools/${tool} EXCLUDE ${WINDOW_FILE})
        add_code(${tool} SOURCES ${sources} ${ARGN})
    endforeach()
endfunction()

function(add_tool_windows)
    foreach(tool IN LISTS TOOLS)
        find_sources(sources src/tools/${tool} INCLUDE ${WINDOW_FILE})
        add_code(${tool}_windows SOURCES ${sources} ${ARGN} ${tool})
    endforeach()
endfunction()
