# cmake -DOUT=file.cpp -DFILES=a|b -P embed.cmake: embeds text files in a C++ source.
string(REPLACE "|" ";" files "${FILES}")
set(text "#include \"engine_gl/programs.h\"\n\nnamespace engine::gl {\nconst std::map<std::string_view, std::string_view> kShaders{\n")
foreach(file ${files})
  get_filename_component(name ${file} NAME_WE)
  file(READ ${file} content)
  string(APPEND text "{\"${name}\", R\"glsl(${content})glsl\"},\n")
endforeach()
file(WRITE ${OUT} "${text}};\n}  // namespace engine::gl\n")
