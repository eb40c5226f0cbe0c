#include "builder/data_set.h"
#include "writers/language_writer.h"

void MakeFiles(DataSet& files)
{
    const std::string file = "language/phrases.txt";
    const Bytes text = files.Source(file);
    const LanguageSource source =
        ReadLanguageSource({reinterpret_cast<const char*>(text.data()), text.size()}, file);

    files.Add("data/language/languages.dat", WriteLanguageNames(source));
    for (size_t i = 0; i < source.names.size(); ++i)
        files.Add("data/language/language" + std::to_string(i) + ".dat", WritePhrases(source, i));
    files.Add("data/scripts/phrases.ked", ToBytes(WritePhraseNames(source)));
}
