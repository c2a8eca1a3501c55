/*
 * Checks the arithmetic that turns landmarks of hands, arms and faces into angles and positions.
 * Synthetic hands and bodies are bent or turned by a known amount, and the resolvers must give
 * that amount back. No scene is needed, but the threshold for hands is a shared setting that a
 * test has to put back.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public class ResolverTests
{
    [Fact]
    public void A_closing_finger_bends_further_wherever_the_hand_is()
    {
        float IndexBend(float grip, Quaternion rotation)
        {
            var hand = SyntheticLandmarks.Hand(grip);
            // The loop variable is a reference into the array, so the points themselves are turned
            // and shifted. The bend must not depend on either.
            foreach (ref var point in hand.Data.AsSpan()) point = point.Rotated(rotation) + Vector3.One;
            return Maths.Angle(Quaternion.Identity, HandResolver.SolveLeftHand(hand).IndexFingerPIP);
        }
        var turned = Maths.FromEuler(new(20, 130, 70));
        Assert.InRange(IndexBend(1, turned), 70, 85);
        Assert.InRange(IndexBend(0.5f, turned), 35, 45);
        Assert.Equal(IndexBend(0.5f, Quaternion.Identity), IndexBend(0.5f, turned), 0.1f);
    }

    [Fact]
    public void Straight_fingers_give_finite_angles_and_the_hands_are_opposite()
    {
        var hand = SyntheticLandmarks.Hand(0);
        var left = HandResolver.FingerAngles(hand, HandResolver.HandType.Left);
        Assert.All(left, static joint => Assert.True(Maths.IsFinite(joint.angle)));
        // The same landmarks read as the other hand must give the same angles with the opposite
        // sign.
        Assert.Equal(left.Select(static j => -j.angle), HandResolver.FingerAngles(hand, HandResolver.HandType.Right).Select(j => j.angle));
    }

    [Theory]
    [InlineData(10, -10), InlineData(-10, 10), InlineData(60, -25)]
    public void The_spread_of_a_finger_is_measured_and_limited(float degrees, float expected)
    {
        var hand = SyntheticLandmarks.Hand(0);
        // Points the first part of the middle finger down, turned by the given angle. The measured
        // spread has the opposite sign and stops at 25, so 60 gives -25.
        hand.MiddleFingerPIP = hand.MiddleFingerMCP - Vector3.UnitY.Rotated(Maths.AngleAxis(degrees, Vector3.UnitZ)) * 0.03f;
        Assert.Equal(expected, HandResolver.GetZAngles(hand)[9], 0.01f);
    }

    [Fact]
    public void An_arm_whose_wrist_is_not_seen_continues_straight()
    {
        var body = SyntheticLandmarks.Body(0.5f, 0);
        // 0.2 is below the threshold of 0.3 set next, so this wrist counts as unseen and its wild
        // position must not bend the arm.
        body[LandmarkIds.Pose.LEFT_WRIST] = new(Vector3.One, Visibility: 0.2f);
        body[LandmarkIds.Pose.RIGHT_KNEE] = body[LandmarkIds.Pose.RIGHT_KNEE] with { Visibility = 0.5f };
        Settings.HandTrackingThreshold = 0.3f;
        var pose = PoseResolver.SolvePose(body);
        // Restored before the assertions, so that a failure doesn't leave the threshold to other
        // tests.
        Settings.HandTrackingThreshold = 0;
        Assert.Equal(0, Maths.Angle(pose.lUpperArm, pose.lLowerArm), 0.1f);
        Assert.True(Maths.Angle(pose.rUpperArm, pose.rLowerArm) > 10);
        Assert.Equal((0, true, false), (pose.lHand.W, pose.hasLeftLeg, pose.hasRightLeg));
    }

    [Theory]
    [InlineData(0), InlineData(72), InlineData(-108)]
    public void The_wrist_twist_is_found(float degrees)
    {
        var arm = Maths.FromEuler(new(10, 20, 30));
        // The twist is multiplied on the right and so turns about the arm's own X axis, along
        // which the hand lies.
        var wrist = arm * Maths.AngleAxis(degrees, Vector3.UnitX);
        Assert.Equal(degrees, MovementUtils.GetArmWristAngle(Vector3.Zero, arm, Vector3.UnitX.Rotated(arm) * 0.1f, wrist), 0.01f);
    }

    [Theory]
    [InlineData(1, 0, 0, 0), InlineData(3, 0, 0.5f, 0.5f), InlineData(0.5f, 0.2f, -0.25f, 0.1f), InlineData(1, -0.2f, 0, -0.1f)]
    public void The_iris_is_located_in_eye_widths(float irisX, float irisY, float x, float y)
    {
        // The corners are at 0 and 2, so the centre is 1 and the width 2. An iris at (0.5, 0.2)
        // gives (-0.5 / 2, 0.2 / 2) = (-0.25, 0.1). One at 3, beyond the corner, is expected at
        // (0.5, 0.5).
        Vector3[] points = [Vector3.Zero, new(2, 0, 0), new(irisX, irisY, 0)];
        Assert.True(Vector2.Distance(new(x, y), FacePoints.CalculateIrisPosition([0, 1, 2], i => points[i])) < 1e-5f);
    }

    [Fact]
    public void A_rolling_window_overwrites_its_oldest_value()
    {
        var window = new FaceData.RollingAverageVector2(3);
        // The fourth value replaces the 1, which leaves (2 + 3 + 10) / 3 = 5.
        foreach (var value in new[] { 1, 2, 3, 10 }) window.Add(value, -value);
        Assert.Equal(new(5, -5), window.Average());
    }
}
