#include "frontend/file_fetch.h"

#include "core/fatal_error.h"

#include <utility>

void FileFetch::Start(const std::string& path)
{
    Cancel();
    next_ = path;
}

void FileFetch::Cancel()
{
    next_.clear();
    if (!file_.IsOpen())
        return;
    file_.Close();
    isBusy = false;
}

void FileFetch::Open(const std::string& path)
{
    file_.Open(path, KCORE::OPEN_READ);
    isBusy = true;
    size_ = static_cast<size_t>(file_.Size());
    if (size_ > buffer_.size())
        FatalError("%s: expected at most %zu bytes, not %zu", path.c_str(), buffer_.size(), size_);
    if (!file_.GetStream()->IsCompressed())
        file_.GetStream()->Fetch(buffer_.data(), 0, 0);
}

bool FileFetch::Poll()
{
    if (!next_.empty() && !isBusy)
        Open(std::exchange(next_, {}));
    if (!file_.IsOpen())
        return false;
    if (file_.GetStream()->IsCompressed())
        file_.Read(buffer_.data(), size_);
    else if (!file_.GetStream()->IsFetchDone())
        return false;
    Cancel();
    return true;
}
