#include "render/render_queue.h"

void RenderQueue::Clear()
{
    for (std::vector<RenderQueueEntry>& bucket : buckets_)
        bucket.clear();
}
