using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using Xunit;
using static Tovix.Tests.PageBuilder;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix.Tests;

/// <summary>Runs the pipelines on a page of 13 by 3 pixels, and reads its top row as letters, one per colour.</summary>
public sealed class PipelineTests : EngineTest
{
    const int Width = 13;
    const int Height = 3;

    static readonly Dictionary<char, Vector4> palette = new()
    {
        ['r'] = Red,
        ['g'] = Green,
        ['b'] = Blue,
        ['y'] = Yellow,
        ['k'] = Black,
        ['w'] = Vector4.One,
        ['.'] = default,
    };

    static Rect Columns(float first, float count) => new(first, 0, count, Height);

    static Texture Image(string row)
    {
        var image = new Pixels(row.Length, Height);
        for (var i = 0; i < row.Length * Height; i++) image[i % row.Length, i / row.Length] = palette[row[i % row.Length]];
        return new(image);
    }

    static string Row(RenderTexture texture)
    {
        var image = texture.Read();
        return string.Concat(Enumerable.Range(0, image.Width).Select(x => Letter(image[x, image.Height - 1])));

        static char Letter(Vector4 color) => palette.FirstOrDefault(entry => entry.Value.IsNear(color), new('?', default)).Key;
    }

    /// <summary>The path of each layer is its row of letters.</summary>
    static PipelineContext Context(TovixLayer2D root, string camera = ".")
    {
        var paths = LayerTree.All(root).Select(static node => node.Path).Distinct().Where(static path => path != "");
        var context = new PipelineContext { activeIndex = LayerTree.FindRenderLayerIndex(root), rtCamera = Image(camera) };
        context.Init(Width, Height, paths.ToDictionary(static path => path, Image));
        return context;
    }

    static string Blend(PipelineBase pipeline, PipelineContext context, TovixLayer2D root)
    {
        pipeline.Blend(context, root);
        return Row(context.rtDstBlend);
    }

    // The second panel overlaps the last column of the first.
    static TovixLayer2D TwoPanels() => Tree(Vector4.One,
        Panel(Columns(1, 7), Layer("ggggggggggggg"), Scene3D(), Layer("y..yy........", Multiply)),
        Panel(Columns(7, 6), Layer("bbbbbbbbbb..b")));

    [Fact]
    public void The_top_holds_the_layers_over_the_3D_image_inside_its_panel_and_the_bottom_all_others() => Run(() =>
    {
        var root = TwoPanels();
        var context = Context(root);
        Assert.Equal("wgggggggbbwwb", Blend(new BlendPagePipeline(), context, root));
        Assert.Equal("...yy..b.....", Blend(new BlendTopPipeline(), context, root));
    });

    [Theory]
    [InlineData(false, false, "wgryyrgbbbwwb"), InlineData(true, false, "wgrrkrgbbbwwb")]
    [InlineData(false, true, "gryyrgb"), InlineData(true, true, "grrkrgb")]
    public void Only_the_final_page_uses_the_blend_modes_above_the_3D_image(bool isFinal, bool isFocused, string expected) => Run(() =>
    {
        var root = TwoPanels();
        var context = Context(root, camera: ".rrbr.r");
        context.rtTemp = RenderTexture.Take(isFocused ? 7 : Width, Height, Format.Half);
        new BlendTopPipeline().Blend(context, root);
        Drawing.Blit(context.rtDstBlend, context.rtSrcBlend);
        new BlendPagePipeline().Blend(context, root);
        PipelineBase pipeline = isFocused
            ? isFinal ? new BlendFinPageFocusPipeline() : new BlendFocusPipeline()
            : isFinal ? new BlendFinPagePipeline() : new BlendDynamicPipeline();
        pipeline.Blend(context, root);
        Assert.Equal(expected, Row(isFinal && !isFocused ? context.rtDstBlend : context.rtTemp));
    });

    [Fact]
    public void The_final_page_does_not_draw_later_panels_again_over_their_borders() => Run(() =>
    {
        var later = Panel(Columns(8, 4), Fill(Blue));
        later.Path = "........k..k.";
        var root = Tree(Vector4.One, Panel(Columns(1, 3), Scene3D()), later);
        var context = Context(root, camera: "rrr");
        new BlendPagePipeline().Blend(context, root);
        Assert.Equal("wrrrwwwwkbbkw", Blend(new BlendFinPagePipeline(), context, root));
    });

    [Theory, InlineData(false), InlineData(true)]
    public void A_half_transparent_layer_over_the_3D_image_is_equally_strong_everywhere(bool isFinal) => Run(() =>
    {
        var veil = Layer("kkkkkkkkkkkkk");
        veil.Opacity = 0.5f;
        var root = Tree(Vector4.One, Panel(Columns(1, 4), Scene3D()), Panel(Columns(0, Width), veil));
        var context = Context(root, camera: "ww..");
        context.rtTemp = RenderTexture.Take(Width, Height, Format.Half);
        new BlendTopPipeline().Blend(context, root);
        Drawing.Blit(context.rtDstBlend, context.rtSrcBlend);
        new BlendPagePipeline().Blend(context, root);
        PipelineBase pipeline = isFinal ? new BlendFinPagePipeline() : new BlendDynamicPipeline();
        pipeline.Blend(context, root);
        var page = isFinal ? context.rtDstBlend : context.rtTemp;
        Assert.Equal(Width * Height, page.Read().Count(static color => color.IsNear(new(0.5f, 0.5f, 0.5f, 1))));
    });

    [Fact]
    public void Fills_and_placed_images_stay_over_the_3D_image_in_the_focused_final_page() => Run(() =>
    {
        var placed = Layer("y.y");
        placed.LayerType = LayerType.QuadStable;
        placed.Mask.Add([2, 0]);
        var root = Tree(Vector4.One, Panel(Columns(1, 7), Scene3D(), placed), Panel(Columns(6, 4), Fill(Blue)));
        var context = Context(root, camera: "rrrr..r");
        context.rtTemp = RenderTexture.Take(7, Height, Format.Half);
        new BlendPagePipeline().Blend(context, root);
        new BlendFinPageFocusPipeline().Blend(context, root);
        Assert.Equal("ryrywbb", Row(context.rtTemp));
    });

    [Fact]
    public void A_placed_image_keeps_the_page_around_it_and_a_border_reaches_beyond_its_panel() => Run(() =>
    {
        var placed = Layer("rr.r");
        placed.LayerType = LayerType.QuadStable;
        placed.Mask.Add([5, 0]);
        var hidden = Panel(Columns(0, Width), Fill(Blue));
        hidden.Visible = false;
        var panel = Panel(Columns(2, 6), Fill(Green), placed, hidden);
        panel.Path = ".k......k....";
        var root = Tree(Vector4.One, panel, hidden);
        Assert.Equal("wkgggrrgkwwww", Blend(new BlendPagePipeline(), Context(root), root));
    });

    [Theory, InlineData(0, 0, 6, 0, 12, 3, 6, 3), InlineData(6, 3, 12, 3, 6, 0, 0, 0)]
    public void A_slanted_panel_masks_its_layers_in_either_winding(params int[] corners) => Run(() =>
    {
        var panel = Panel(default, Fill(Red));
        panel.Mask.Clear();
        panel.Mask.Add(corners.Select(static value => (float)value));
        var root = Tree(Vector4.One, panel);
        Assert.Equal("wwwwwrrrrrrww", Blend(new BlendPagePipeline(), Context(root), root));
    });

    /// <summary>Runs the steps that no page pipeline uses, on a page that shows one image.</summary>
    sealed class SingleStep(Texture page, string step) : PipelineBase
    {
        public override void Blend(PipelineContext ctx, TovixLayer2D panel)
        {
            ctx.StartFrom(page);
            CreateMask(ctx, panel);
            if (step == "cut") CutByMask(ctx);
            else if (step == "focus") CreateFocusRTByMask(ctx, Columns(1, 6));
            else GamaRT(ctx);
        }
    }

    [Fact]
    public void Cutting_keeps_only_what_the_mask_lets_through() => Run(() =>
    {
        var page = Image("rrgbyrrrrrrrr");
        var panel = Panel(Columns(2, 3));
        var context = Context(panel);
        Assert.Equal("..gby........", Blend(new SingleStep(page, "cut"), context, panel));

        context.rtTemp = RenderTexture.Take(6, Height, Format.Half, "focus");
        new SingleStep(page, "focus").Blend(context, panel);
        Assert.Equal(".gby..", Row(context.rtTemp));
        context.rtTemp.Release();
        context.Release();
    });

    [Fact]
    public void The_gamma_step_encodes_colours_and_keeps_alpha() => Run(() =>
    {
        var panel = Panel(Columns(0, Width));
        var context = Context(panel);
        context.rtSrcBlend.Clear(new(0.002f, 0.214f, 1, 0.25f));
        new SingleStep(context.rtSrcBlend, "gamma").Blend(context, panel);
        Assert.InRange(Vector4.Distance(new(0.0258f, 0.5f, 1, 0.25f), context.rtTempBlend.Read()[3, 1]), 0, 0.003f);
        context.Release();
    });
}
