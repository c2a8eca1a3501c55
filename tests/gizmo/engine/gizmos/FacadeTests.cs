/*
 * Checks the settings classes whose properties each stand for values spread over many nested
 * parts. Reflection supplies the properties, Create builds a default object, Change gives a
 * property a different value, and Values flattens an object into the sequence of plain values in
 * its fields. Comparing such sequences shows what a property or a copy reached, even where no
 * public member reveals it. A newly added writable property is covered without a change here, as
 * long as Change can find another value for its type.
 */
using System.Collections;
using System.Numerics;
using System.Reflection;
using Xunit;

namespace Zarn.Tests;

public class FacadeTests
{
    public static TheoryData<Type> Facades =>
    [
        typeof(MoveGizmoLookAndFeel3D), typeof(MoveGizmoLookAndFeel2D), typeof(RotationGizmoLookAndFeel3D), typeof(ScaleGizmoLookAndFeel3D),
        typeof(MoveGizmoSettings3D), typeof(MoveGizmoSettings2D), typeof(RotationGizmoSettings3D), typeof(ScaleGizmoSettings3D),
    ];

    [Theory]
    [MemberData(nameof(Facades))]
    public void Each_property_reads_back_and_changes_no_other(Type type)
    {
        foreach (var property in PropertiesOf(type))
        {
            // Each property gets its own fresh object, and the others are compared with the
            // defaults of yet another one, so changes cannot mix. The names in the tuples tell
            // which pair failed.
            var facade = Create(type);
            var value = Change(facade, property);
            foreach (var other in PropertiesOf(type))
                Assert.Equal((property.Name, other.Name, other == property ? value : other.GetValue(Create(type))),
                    (property.Name, other.Name, other.GetValue(facade)));
        }
    }

    [Theory]
    [MemberData(nameof(Facades))]
    public void A_copy_equals_its_source_in_every_part(Type type)
    {
        var source = Create(type);
        // Changing the properties does not reach the settings of single parts, so the calls below
        // change some of those too. The casts yield null, and skip the call, for types that lack
        // them.
        foreach (var property in PropertiesOf(type)) Change(source, property);
        (source as SlidersLookAndFeel)?.SetNegativeSliderVisible(1, true);
        (source as SlidersLookAndFeel)?.SetPositiveCapVisible(0, false);
        (source as AxisSlidersLookAndFeel3D)?.SetDblSliderVisible(PlaneId.ZX, false);
        (source as RotationGizmoLookAndFeel3D)?.SetAxisVisible(2, false);
        (source as MoveGizmoSettings3D)?.VertexSnapSettings.CanSnapToGrid = false;
        var copy = Create(type);
        copy.CopyFrom(source);
        // Compares the fields rather than the properties, so a part that CopyFrom forgets shows up
        // even if the property reads from another part.
        Assert.Equal(Values(source), Values(copy));
    }

    [Theory]
    [InlineData(typeof(MoveGizmoLookAndFeel3D), "Scale", 6 + 6 + 3 + 1)]
    [InlineData(typeof(MoveGizmoLookAndFeel3D), "XColor", 2 + 2 + 2)]
    [InlineData(typeof(MoveGizmoLookAndFeel3D), "HoveredColor", 6 + 6 + 3 * 2)]
    [InlineData(typeof(ScaleGizmoLookAndFeel3D), "UseZoomFactor", 6 + 6 + 3 + 1 + 1)]
    [InlineData(typeof(ScaleGizmoLookAndFeel3D), "ZColor", 2 + 2 + 2 + 1)]
    [InlineData(typeof(MoveGizmoLookAndFeel2D), "Scale", 4 + 4 + 1)]
    [InlineData(typeof(RotationGizmoLookAndFeel3D), "Radius", 3 + 1)]
    [InlineData(typeof(RotationGizmoLookAndFeel3D), "RotationArcColor", 3 + 1)]
    [InlineData(typeof(MoveGizmoSettings3D), "DragSensitivity", 6 + 3)]
    [InlineData(typeof(ScaleGizmoSettings3D), "DragSensitivity", 6)]
    [InlineData(typeof(RotationGizmoSettings3D), "SnapMode", 3 + 1)]
    public void A_property_writes_all_parts_that_it_covers(Type type, string name, int count)
    {
        var facade = Create(type);
        Change(facade, type.GetProperty(name)!);
        // Counts the values that differ from a default object, paired by position. For Scale on
        // the 3D move look, 6 + 6 + 3 + 1 = 16 values must have changed, so a missed part lowers
        // the count and a stray write raises it.
        Assert.Equal(count, Values(facade).Zip(Values(Create(type))).Count(pair => !Equals(pair.First, pair.Second)));
    }

    [Fact]
    public void An_axis_step_reaches_the_planes_that_span_the_axis()
    {
        var settings = new MoveGizmoSettings3D { XSnapStep = 2, YSnapStep = 3, ZSnapStep = 4 };
        var planes = Enum.GetValues<PlaneId>().Select(settings.GetDblSliderSettings);
        // The steps go round in a cycle: the last plane takes 4 from Z as its right step and 2
        // from X as its up step.
        Assert.Equal([(2, 3), (3, 4), (4, 2)], planes.Select(plane => (plane.OffsetSnapStepRight, plane.OffsetSnapStepUp)));
    }

    [Fact]
    public void Unsuitable_values_are_refused_or_clamped()
    {
        var look = new MoveGizmoLookAndFeel3D { MidCapType = GizmoCap3DType.Cone, VertSnapCapType = GizmoCap2DType.Arrow };
        look.SetDblSliderFillAlpha(2);
        // The cone and the arrow are refused, so the types stay box and quad, while the alpha of 2
        // is clamped to 1.
        Assert.Equal((GizmoCap3DType.Box, GizmoCap2DType.Quad, 1f), (look.MidCapType, look.VertSnapCapType, look.DblSliderFillAlpha));
    }

    [Fact]
    public void Inheriting_leaves_the_universal_gizmo_s_own_switches()
    {
        var look = new UniversalGizmoLookAndFeel3D();
        // Sizes are taken over but the visibility switches are not: they are false in the sources
        // and must still read true below.
        look.Inherit(new RotationGizmoLookAndFeel3D { Radius = 3, IsMidCapVisible = false, IsCamLookSliderVisible = false });
        look.Inherit(new ScaleGizmoLookAndFeel3D { MidCapBoxWidth = 2, IsScaleGuideVisible = false });
        Assert.Equal((3f, 2f), (look.Rt.Radius, look.Sc.MidCapBoxWidth));
        Assert.True(look.IsRtMidCapVisible && look.IsRtCamLookSliderVisible && look.IsScScaleGuideVisible);
    }

    static Settings Create(Type type) => (Settings)Activator.CreateInstance(type)!;

    /// <summary>
    /// Leaves out read-only properties and those declared by Settings itself, which would otherwise
    /// be set along with the facade's own.
    /// </summary>
    static IEnumerable<PropertyInfo> PropertiesOf(Type type) =>
        type.GetProperties().Where(property => property.CanWrite && property.DeclaringType != typeof(Settings));

    static object Change(Settings facade, PropertyInfo property)
    {
        // The new value must differ from the current one, or the tests would prove nothing. The
        // cap types get fixed shapes, because some properties refuse others, and 0.8125 is exact
        // in binary. Any other type has to be an enum with at least two values.
        object value = property.GetValue(facade) switch
        {
            bool flag => !flag,
            int number => number + 1,
            float => 0.8125f,
            Vector4 => new Vector4(0.1f, 0.2f, 0.3f, 0.4f),
            GizmoCap3DType => GizmoCap3DType.Sphere,
            GizmoCap2DType => GizmoCap2DType.Circle,
            var choice => Enum.GetValues(property.PropertyType).Cast<object>().First(other => !other.Equals(choice)),
        };
        property.SetValue(facade, value);
        return value;
    }

    /// <summary>Every value that an object holds, however deeply and privately.</summary>
    static IEnumerable<object?> Values(object? item) => item switch
    {
        null or string or ValueType => [item],
        IEnumerable list => list.Cast<object>().SelectMany(Values),
        _ => FieldsOf(item.GetType()).SelectMany(field => Values(field.GetValue(item))),
    };

    /// <summary>
    /// Reflection does not return the private fields of base classes, so each level is read on its
    /// own and the recursion climbs until there is no base type left.
    /// </summary>
    static IEnumerable<FieldInfo> FieldsOf(Type? type) => type == null
        ? []
        : [.. type.GetFields(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.DeclaredOnly), .. FieldsOf(type.BaseType)];
}
