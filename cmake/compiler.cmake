set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)

# -Wrestrict: g++ 12 reports text literals joined with std::string.
# -Wmissing-field-initializers: records are made by naming the members that differ from their defaults.
add_compile_options(-Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual
                    -Wno-restrict -Wno-missing-field-initializers)
if(TARVOMI_WERROR)
    add_compile_options(-Werror)
endif()
if(CMAKE_CXX_FLAGS_DEBUG MATCHES sanitize)
    add_compile_options(-Wno-maybe-uninitialized) # false alarms in instrumented code
endif()

# Paths relative to the checkout, so that no binary names a folder of this machine and all checkouts share one cache.
add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()
