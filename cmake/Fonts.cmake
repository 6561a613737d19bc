# The font of all texts, from the package fonts-comic-neue. It is copied into the content with its licence, which allows that, so
# that the game starts on machines without the package.
set(font_folder ${CMAKE_SOURCE_DIR}/content/Fonts)
foreach(face ComicNeue-Regular ComicNeue-Bold)
    if(EXISTS /usr/share/fonts/opentype/comic-neue/${face}.otf)
        configure_file(/usr/share/fonts/opentype/comic-neue/${face}.otf ${font_folder}/${face}.otf COPYONLY)
    elseif(NOT EXISTS ${font_folder}/${face}.otf)
        message(WARNING "Texts will be boxes: install the package fonts-comic-neue and configure again.")
    endif()
endforeach()
if(EXISTS /usr/share/doc/fonts-comic-neue/copyright)
    configure_file(/usr/share/doc/fonts-comic-neue/copyright ${font_folder}/LICENSE.txt COPYONLY)
endif()
