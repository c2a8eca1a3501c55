namespace Tovix3;

/// <summary>Channels are numbered in threes: X, Y and Z of translation, then of rotation, then of scale.</summary>
public static class ChannelAxisExtensions
{
    /// <summary>Move, Rotate or Scale. The Active channel yields none of the three.</summary>
    public static SublineOptMode Mode(this ChannelAxis channel) => (SublineOptMode)((int)channel / 3);

    /// <summary>0 for X, 1 for Y and 2 for Z.</summary>
    public static int Axis(this ChannelAxis channel) => (int)channel % 3;

    public static ChannelAxis Channel(this SublineOptMode mode, int axis) => (ChannelAxis)((int)mode * 3 + axis);
}
