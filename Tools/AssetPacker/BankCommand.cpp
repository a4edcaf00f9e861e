/*
 * Opens the given wave files, adds each to a wave bank under its file name without folder and
 * extension, and writes the bank.
 */
#include "Tools/AssetPacker/BankCommand.h"

#include "Framework/Audio/WaveBankWriter.h"

#include <filesystem>
#include <stdexcept>

void PackBank(const std::string& output, const std::vector<std::string>& waves)
{
    // Sized at once, as growing would move sounds that the writer still has to read.
    std::vector<CWaveFile> sounds(waves.size()); // the writer reads them at the end
    CWaveBankWriter writer;
    for (size_t i = 0; i < waves.size(); ++i)
    {
        if (!sounds[i].Open(waves[i]) || !writer.Add(std::filesystem::path(waves[i]).stem(), sounds[i]))
            throw std::runtime_error("can't pack " + waves[i]);
    }
    if (!writer.Write(output))
        throw std::runtime_error("can't write " + output);
}
