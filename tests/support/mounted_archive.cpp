#include "support/mounted_archive.h"

std::string DataSetPath()
{
    return DATA_SET;
}
