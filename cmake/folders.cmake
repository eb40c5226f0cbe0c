# A folder is a subsystem, and its name is the first part of every include:
# "core/maths.h". Each folder gets an include path that shows only itself, so
# that a target sees exactly the folders it links.
function(show_folder target visibility folder)
    set(view ${CMAKE_BINARY_DIR}/include/${folder})
    file(MAKE_DIRECTORY ${view})
    file(CREATE_LINK ${PROJECT_SOURCE_DIR}/src/${folder} ${view}/${folder} SYMBOLIC)
    target_include_directories(${target} ${visibility} ${view})
endfunction()

# The sources of some folders below the current one, with all that lies in them.
function(folder_sources result)
    set(all "")
    foreach(folder ${ARGN})
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
        list(APPEND all ${found})
    endforeach()
    if(NOT all)
        file(TOUCH ${CMAKE_BINARY_DIR}/empty.cpp)
        set(all ${CMAKE_BINARY_DIR}/empty.cpp)
    endif()
    set(${result} ${all} PARENT_SCOPE)
endfunction()

# A static library made of one folder of src/; the further arguments are what it links.
function(add_folder folder)
    folder_sources(sources ${folder})
    add_library(${folder} STATIC ${sources})
    our_code(${folder})
    show_folder(${folder} PUBLIC ${folder})
    target_link_libraries(${folder} PUBLIC ${ARGN})
endfunction()
