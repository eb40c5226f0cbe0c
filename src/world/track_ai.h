#pragma once

// The computer drivers' picture of the track. Empty between races.
class TrackAI
{
};

void AcquireTrackAI();
void ReleaseTrackAI();
