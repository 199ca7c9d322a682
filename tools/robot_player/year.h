#pragma once

#include <map>
#include <vector>

#include "robot_player/robot.h"

namespace Tavren::Robot {

// Whether a player has something to buy, to win and to look forward to, however long they play.
class Year {
public:
    Year(RobotWorld& world, Robot& robot) : _world(world), _robot(robot) {}

    // Lets time pass, and looks each hour for an event that the player would find.
    void PassUntil(Engine::Duration age);
    void EndDay(int day);
    void Print() const;

private:
    void LookForEvent();
    void CountBacklog(int day);
    void PlanEvening();
    void RollBonuses(int month);

    RobotWorld& _world;
    Robot& _robot;
    std::vector<double> _coins;  // earned until the end of each day
    double _backlog = 0;         // days of coins, at most
    int _backlogDay = 0;
    int _evenings = 0;
    int _variedEvenings = 0;
    int _hours = 0;
    int _eventHours = 0;
    int _raceableHours = 0;
    int _pause = 0;
    int _longestPause = 0;
    std::map<std::string, std::vector<int>> _bonuses;  // by box: percents that an advertisement brings, for each month
};

}
