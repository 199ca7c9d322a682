/*
 * Lays out the dice board on first use and hands out that one constant track from then on. Build
 * draws the 32 cells of the rim first, so that the numbers up to 31 are the steps of the main
 * path, then appends the four side paths and links them. Rewards are numbered last, once the kind
 * of each cell is settled.
 */
#include "services/dice/dice_track.h"

namespace Tavren::Models {

namespace {

struct TrackBuilder {
    DiceTrack Track;

    void Line(int column, int row, int columnStep, int rowStep, int count) {
        for (int i = 0; i < count; ++i)
            Track.Cells.push_back({.Slot = (row + i * rowStep) * DiceTrack::Columns + column + i * columnStep});
    }
    // What was added since the last one leads from that cell to that one.
    void EndSubPath(DiceCellKind kind, int from, int to) {
        DiceTrack::Cell& start = Track.Cells[std::size_t(from)];
        start.Kind = kind;
        for (; _next < int(Track.Cells.size()); ++_next)
            start.SubPath.push_back(_next);
        start.SubPath.push_back(to);
    }

private:
    // Starts at 32, right behind the rim: the direction on cell 1 gets cells 32 to 37 and then 2,
    // and the next side path goes on from 38.
    int _next = DiceTrack::MainPathLength;
};

DiceTrack Build() {
    TrackBuilder builder;
    builder.Line(7, 6, 0, -1, 6);
    builder.Line(7, 0, -1, 0, 7);
    builder.Line(0, 0, 0, 1, 9);
    builder.Line(0, 9, 1, 0, 7);
    builder.Line(7, 9, 0, -1, 3);
    builder.Track.Cells[0].Kind = DiceCellKind::Finish;
    builder.Track.Cells[13].Kind = DiceCellKind::Flags;
    builder.Track.Cells[10].Kind = builder.Track.Cells[26].Kind = DiceCellKind::PitStop;

    // Directions lead through a loop, cars straight across.
    builder.Line(6, 5, -1, 0, 3);
    builder.Line(4, 4, 1, 0, 3);
    builder.EndSubPath(DiceCellKind::Direction, 1, 2);
    builder.Line(6, 2, -1, 0, 6);
    builder.EndSubPath(DiceCellKind::Car, 4, 15);
    builder.Line(1, 4, 1, 0, 3);
    builder.Line(3, 5, -1, 0, 3);
    builder.EndSubPath(DiceCellKind::Direction, 17, 18);
    builder.Line(1, 7, 1, 0, 6);
    builder.EndSubPath(DiceCellKind::Car, 20, 31);

    int rewards = 0;
    for (DiceTrack::Cell& cell : builder.Track.Cells)
        if (cell.Kind == DiceCellKind::Collectable) cell.RewardIndex = rewards++;
    // A member of a local isn't moved out by itself on return.
    return std::move(builder.Track);
}

}

const DiceTrack& DiceTrack::Instance() {
    static const DiceTrack track = Build();
    return track;
}

}
