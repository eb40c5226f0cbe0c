#include "vehicle/drivetrain_node.h"

void DrivetrainNode::Reset()
{
    spinRate = spinAcceleration = 0.0f;
}

void DrivetrainNode::Drive(DrivetrainNode& first)
{
    outputs = {&first, nullptr};
    first.parent = this;
}

void DrivetrainNode::Drive(DrivetrainNode& first, DrivetrainNode& second)
{
    outputs = {&first, &second};
    first.parent = second.parent = this;
}

void DrivetrainNode::UpdateRatios()
{
    for (DrivetrainNode* output : outputs)
        if (output)
            output->UpdateRatios();
    totalRatio = outputs[0] ? ratio * outputs[0]->totalRatio : ratio;
    reflectedInertia = totalRatio * totalRatio * inertia;
    for (const DrivetrainNode* output : outputs)
        if (output)
            reflectedInertia += output->reflectedInertia;
}
