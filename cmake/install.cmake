# cmake --install build/release --prefix FOLDER
# The program looks for its manuals beside its file, so all of them share a folder, and bin/ has links.
set(PROGRAM_FOLDER lib/tarvomi)
install(TARGETS tarvomi epsg_import DESTINATION ${PROGRAM_FOLDER})
foreach(program tarvomi epsg_import)
    install(CODE "
        set(bin \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/bin\")
        file(MAKE_DIRECTORY \"\${bin}\")
        file(CREATE_LINK ../${PROGRAM_FOLDER}/${program} \"\${bin}/${program}\" SYMBOLIC)")
endforeach()
install(DIRECTORY examples DESTINATION ${PROGRAM_FOLDER})
install(FILES src/app/tarvomi.desktop DESTINATION share/applications)
install(FILES src/gui/base/icons/tarvomi.svg DESTINATION share/icons/hicolor/scalable/apps)
install(FILES LICENSES.md DESTINATION share/doc/tarvomi)
