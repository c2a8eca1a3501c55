/*
 * Logs the entries present at start, then writes one entry by key and one by position and looks
 * the first up again. The nested class is a sample value type that can be deconstructed.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3.DataTypes;

/// <summary>A sample of reading and writing an <see cref="InspectableDictionary{TKey, TValue}"/> by key and by position.</summary>
public sealed class TestInspectableDictionary : Component
{
    public sealed class MyCustomDataClass(string store, Vector4 color, List<string> list)
    {
        public MyCustomDataClass() : this("", default, []) { }

        public string Store { get; set; } = store;
        public Vector4 Color { get; set; } = color;
        /// <summary>
        /// The list is copied, so later changes to the caller's list do not show here.
        /// </summary>
        public List<string> List { get; set; } = [.. list];

        public void Deconstruct(out string name, out Vector4 color) => Deconstruct(out name, out color, out _);

        public void Deconstruct(out string name, out Vector4 color, out List<string> list)
        {
            name = Store;
            color = Color;
            // Hands out the stored list itself, so changes made to it do reach this object.
            list = List;
        }
    }

    public InspectableDictionary<string, int> Inspectable { get; } = [];
    public InspectableDictionary<string, MyCustomDataClass> myCustomClassDictionary { get; } = [];

    protected override void Started()
    {
        foreach (var (key, value) in Inspectable) Log.Info($"Original Value: {key}, {value}");
        Inspectable["TestEntry2"] = 2;
        // If the dictionary started empty, position 0 is TestEntry2 and the lookup below logs 3
        // instead of 2.
        Inspectable.SetAt(0, 3);
        var result = Inspectable.TryGetValue("TestEntry2", out var found) ? $"was found with value: {found}" : "was not found";
        Log.Info($"Dictionary TryGetValue with key: TestEntry2, {result}.");
    }
}
