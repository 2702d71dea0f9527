# Writes OUTPUT, a source file with a checksum of all that decides how a world goes: the files of LAYERS (folders below
# SOURCE/src), the reader of orders and the ground. Line ends don't count, since a checkout may change them.
set(files src/bus/order_reader.cpp assets/sources/elevation.png)
foreach(layer IN LISTS LAYERS)
    file(GLOB_RECURSE found RELATIVE ${SOURCE} ${SOURCE}/src/${layer}/*.cpp ${SOURCE}/src/${layer}/*.h)
    list(APPEND files ${found})
endforeach()
set(sums "")
foreach(file IN LISTS files)
    file(READ ${SOURCE}/${file} bytes HEX)
    string(REPLACE 0d0a 0a bytes "${bytes}")
    string(SHA256 sum "${bytes}")
    string(APPEND sums "${file} ${sum}\n")
endforeach()
string(SHA256 sum "${sums}")
string(SUBSTRING ${sum} 0 16 sum)
file(WRITE ${OUTPUT} "#include \"bus/rules_checksum.h\"\n"
    "std::string_view vantrel::rules_checksum() { return \"${sum}\"; }\n")
