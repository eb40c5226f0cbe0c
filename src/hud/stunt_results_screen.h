/*
 * Declares the in-game screen that lays out a stunt's results as a table. The drawing is split
 * into const helpers, which get the state or sheet they draw as a parameter instead of keeping a
 * copy of it.
 */
#pragma once

#include "hud/results_screens.h"
#include "race/stunt_state.h"

// The rounds of a stunt and their total, between throws and at the end.
class StuntResultsScreen : public InGameScreen
{
public:
    StuntResultsScreen(const MenuRace& race, const StandingsScreen::Layout& titles,
                       const PointsLayout& layout)
        : race_(race), titles_(titles), layout_(layout)
    {
    }

private:
    void DrawContents(MenuCanvas& canvas, int elapsedMs) override;
    void DrawTitle(MenuCanvas& canvas, const StuntState& results) const;
    void DrawLabels(PointsTable& table, const StuntState& results) const;
    void DrawRounds(PointsTable& table, const StuntState& results, const StuntSheet& sheet, int row) const;
    void DrawHand(PointsTable& table, const StuntSheet& sheet, int row) const;
    void DrawFrames(PointsTable& table, const StuntState& results, const StuntSheet& sheet, int row) const;
    float RoundX(const StuntState& results, int round) const;

    // The screen holds references to all three, so the race and both layouts have to outlive it.
    const MenuRace& race_;
    const StandingsScreen::Layout& titles_;
    const PointsLayout& layout_;
};
