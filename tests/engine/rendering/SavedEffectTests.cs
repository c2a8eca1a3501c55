/*
 * Follows a camera's effects through a file that is changed between saving and loading. The test
 * sets exact values and saves them, then edits only the records, as a host would, and loads the
 * result. Edited records must win, while untouched ones must not round off the exact values.
 */
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3;
using Xunit;
using static Tovix3.EditCameraPostEffects.Types;

namespace Tovix.Tests;

/// <summary>A saved camera holds its effects twice: as records in volumeList, and with exact values in the field "look".</summary>
public sealed class SavedEffectTests : SceneFileTest
{
    /// <summary>
    /// Looked up at each use, because loading replaces the cameras and a kept profile would be the
    /// old one. Exactly one camera may have index 1.
    /// </summary>
    static VolumeProfile Profile => All<ArchiveCamera>().Single(c => c.cameraIndex == 1).volumeProfile;

    [Fact]
    public void Records_edited_by_a_host_win_over_the_exact_values() => Run(() =>
    {
        Override(Profile.Get<Bloom>().Intensity, 1.234f);
        Override(Profile.Get<Bloom>().Threshold, 0.777f);
        Override(Profile.Get<Bloom>().Scatter, 0.333f);
        Override(Profile.Get<FilmGrain>().Intensity, 0.456f);
        // The results are dropped: the calls are there so that the loop below finds both effects
        // and switches them on.
        Profile.Get<Vignette>();
        Profile.Get<MotionBlur>();
        foreach (var effect in Profile.Effects) effect.Active = true;
        Save(File());

        var file = Read(File());
        NodeNumbers.Visit(file.Nodes, static node =>
        {
            if (node.Type != NodeType.Camera) return;
            var ext = node.Ext.Unpack<VirtualCameraExt>();
            var bloom = ext.VolumeList[(int)MsgType.CameraBloom].Unpack<CameraBloom>();
            bloom.Intensity.SValue = 50;
            bloom.Scatter.IsOn = false;
            // Unpack returns a separate message, so a change counts only once it is packed again,
            // first into the list and then into the node.
            ext.VolumeList[(int)MsgType.CameraBloom] = Any.Pack(bloom);
            ext.VolumeList[(int)MsgType.CameraVignette] = Any.Pack(new CameraVignette { IsOn = false });
            // A missing record has to switch its effect off, just like one with IsOn = false.
            ext.VolumeList.Remove((int)MsgType.CameraMotionBlur);
            node.Ext = Any.Pack(ext);
        });
        Write(File("edited"), file);
        Load(File("edited"));

        // The record counts in tenths: 50 loads as 5.
        Assert.Equal(5, Profile.Get<Bloom>().Intensity.Value);
        Assert.False(Profile.Get<Bloom>().Scatter.Override);
        Assert.False(Profile.Get<Vignette>().Active);
        Assert.False(Profile.Get<MotionBlur>().Active);
        // What the host left alone keeps its full precision.
        Assert.Equal(0.777f, Profile.Get<Bloom>().Threshold.Value);
        Assert.Equal(0.456f, Profile.Get<FilmGrain>().Intensity.Value);
    });

    static void Override(Param<float> param, float value)
    {
        param.Override = true;
        param.Value = value;
    }
}
