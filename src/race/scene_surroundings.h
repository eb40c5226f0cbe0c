#pragma once

class SceneRenderer;
class Track;

// Lets the renderer draw what surrounds a race: the sky with the sun's glare, and the plants.
void DrawSurroundings(SceneRenderer& renderer, Track& track);
