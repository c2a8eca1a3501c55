/*
 * Runs the page pipelines on tiny pages whose colours are written as letters, so that pages,
 * camera images and results are all short strings. Image turns a row of letters into a texture,
 * and Row turns a result back. Context loads the images that a tree names, and the pipelines share
 * it: the bottom and top pipelines come first and leave their textures there for the page, focus
 * and dynamic pipelines. SingleStep reaches the steps of the base class that these tests can't
 * reach through a page.
 */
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

    /// <summary>
    /// Read in both directions, so two letters must not have nearly equal colours: Row would report
    /// the first of them.
    /// </summary>
    static readonly Dictionary<char, Vector4> palette = new()
    {
        ['r'] = Red,
        ['g'] = Green,
        ['b'] = Blue,
        ['y'] = Yellow,
        ['k'] = Black,
        ['c'] = new(0, 1, 1, 1),
        ['w'] = Vector4.One,
        ['h'] = new(0.5f, 0.5f, 0.5f, 1),   // half black on white
        ['n'] = new(0, 0, 0.5f, 1),         // half black on blue
        ['.'] = default,
    };

    static Rect Columns(float first, float count) => new(first, 0, count, Height);

    /// <summary>
    /// Repeats the row over the full height. The width is that of the string, so camera and placed
    /// images can be narrower than the page.
    /// </summary>
    static Texture Image(string row)
    {
        var image = new Pixels(row.Length, Height);
        for (var i = 0; i < row.Length * Height; i++) image[i % row.Length, i / row.Length] = palette[row[i % row.Length]];
        return new(image);
    }

    /// <summary>
    /// The top row is the last one, because y runs upwards. A colour that is not in the palette
    /// becomes a question mark.
    /// </summary>
    static string Row(RenderTexture texture)
    {
        var image = texture.Read();
        return string.Concat(Enumerable.Range(0, image.Width).Select(x => Letter(image[x, image.Height - 1])));

        static char Letter(Vector4 color) => palette.FirstOrDefault(entry => entry.Value.IsNear(color), new('?', default)).Key;
    }

    /// <summary>The path of each layer is its row of letters.</summary>
    static PipelineContext Context(TovixLayer2D root, string camera = ".")
    {
        // A path used twice would be a duplicate key in the dictionary below, and nodes without an
        // image have an empty path.
        var paths = LayerTree.All(root).Select(static node => node.Path).Distinct().Where(static path => path != "");
        var context = new PipelineContext { activeIndex = LayerTree.FindRenderLayerIndex(root), rtCamera = Image(camera) };
        context.Init(Width, Height, paths.ToDictionary(static path => path, Image).GetValueOrDefault);
        return context;
    }

    static string Bottom(PipelineContext context, TovixLayer2D root)
    {
        new BlendPagePipeline().Blend(context, root);
        return Row(context.bomTex!);
    }

    /// <summary>
    /// Page blends everything at once, PanelUpdate renews the 3D image in a finished page, and
    /// Focus shows the active panel alone.
    /// </summary>
    public enum Output { Page, PanelUpdate, Focus }

    static string Blend(TovixLayer2D root, string camera, Output output = Output.Page, int focusWidth = 7)
    {
        var context = Context(root, camera);
        // In focus mode the target is as wide as the active panel, so focusWidth has to match that
        // panel's columns.
        context.rtTemp = RenderTexture.Take(output == Output.Focus ? focusWidth : Width, Height, Format.Half);
        new BlendPagePipeline().Blend(context, root);
        new BlendTopPipeline().Blend(context, root);
        if (output == Output.Focus) new BlendFocusPipeline().Blend(context, root);
        else
        {
            // The page is first finished with a white camera image. Whatever the dynamic pipeline
            // fails to renew afterwards stays white and shows in the row.
            if (output == Output.PanelUpdate) context.rtCamera = Image(new('w', camera.Length));
            new BlendFinPagePipeline().Blend(context, root);
            context.rtCamera = Image(camera);
            if (output == Output.PanelUpdate) new BlendDynamicPipeline().Blend(context, root);
        }
        return Row(context.rtTemp);
    }

    // The second panel overlaps the last column of the first.
    static TovixLayer2D TwoPanels() => Tree(Vector4.One,
        Panel(Columns(1, 7), Layer("ggggggggggggg"), Scene3D(), Layer("y..yy........", Multiply)),
        Panel(Columns(7, 6), Layer("bbbbbbbbbb..b")));

    /// <summary>
    /// The camera image starts at column 1, over green. Its gaps at columns 1 and 6 stay green; the
    /// yellow above multiplies red at column 3 to red and blue at column 4 to black. The second
    /// panel covers column 7 with blue and leaves the paper white at 10 and 11. Focus gives columns
    /// 1 to 7 of the same row.
    /// </summary>
    [Theory, InlineData(Output.Page, "wgrrkrgbbbwwb"), InlineData(Output.PanelUpdate, "wgrrkrgbbbwwb"), InlineData(Output.Focus, "grrkrgb")]
    public void Every_output_blends_each_layer_in_its_own_mode(Output output, string expected) => Run(() =>
        Assert.Equal(expected, Blend(TwoPanels(), camera: ".rrbr.r", output)));

    [Theory, InlineData(Output.Page), InlineData(Output.PanelUpdate), InlineData(Output.Focus)]
    public void Any_number_of_modes_can_follow_each_other_above_the_3D_image(Output output) => Run(() =>
    {
        // The difference from white inverts a colour, so red becomes cyan and then red again. An
        // odd number of layers ends in cyan, an even one in red, and a lost or repeated layer
        // shows.
        const int Difference = 18;
        for (var count = 0; count < 7; count++)
        {
            var layers = Enumerable.Repeat(0, count).Select(static _ => Layer("wwwwwwwwwwwww", Difference));
            var root = Tree(Vector4.One, Panel(Columns(0, Width), [Scene3D(), .. layers]));
            var expected = new string(count % 2 == 0 ? 'r' : 'c', Width);
            Assert.Equal(expected, Blend(root, camera: new('r', Width), output, focusWidth: Width));
        }
    });

    [Theory, InlineData(Output.Page), InlineData(Output.PanelUpdate), InlineData(Output.Focus)]
    public void A_panel_s_opacity_applies_to_its_3D_image(Output output) => Run(() =>
    {
        var panel = Panel(Columns(0, Width), Scene3D());
        panel.Opacity = 0.5f;
        Assert.Equal(new('h', Width), Blend(Tree(Vector4.One, panel), camera: new('k', Width), output, focusWidth: Width));
    });

    [Fact]
    public void Layers_in_normal_mode_are_flattened_and_those_beside_the_panel_cost_nothing_in_a_live_page() => Run(() =>
    {
        var beside = Panel(Columns(8, 4), Layer("bbbbbbbbbbbbb", Multiply), Layer("yyyyyyyyyyyyy", Multiply));
        var root = Tree(Vector4.One, Panel(Columns(1, 3), Scene3D(), Layer("g............"), Layer(".g...........")), beside);
        var context = Context(root);
        new BlendTopPipeline().Blend(context, root);
        // The two normal layers become one texture, and the two multiplying ones stay separate,
        // which makes three. The panel beside covers columns 8 to 11 and doesn't touch columns 1
        // to 3, so one texture is left for the active panel.
        Assert.Equal((3, 1), (context.topTex.Count, context.topTexOfPanel.Count));
    });

    [Fact]
    public void Borders_lie_over_the_3D_image_and_are_drawn_once() => Run(() =>
    {
        var later = Panel(Columns(8, 4), Fill(Blue));
        later.Path = "........k..k.";
        // Half black drawn once over blue leaves 0.5 of the blue, the letter n at columns 8 and
        // 11. Drawn twice it would leave 0.25.
        later.Opacity = 0.5f;
        var active = Panel(Columns(1, 3), Scene3D());
        active.Path = "k...k........";
        Assert.Equal("krrrkwwwnbbnw", Blend(Tree(Vector4.One, active, later), camera: "rrr"));
    });

    [Theory, InlineData(false), InlineData(true)]
    public void A_half_transparent_layer_is_equally_strong_on_the_page_and_on_the_3D_image(bool isColor) => Run(() =>
    {
        // The fill has alpha 0.5 and its layer opacity 0.5, yet the expected grey is 0.5: the
        // layer's opacity must not weaken the colour again, which would give 0.75.
        var veil = isColor ? Fill(Black with { W = 0.5f }) : Layer("kkkkkkkkkkkkk");
        veil.Opacity = 0.5f;
        var root = Tree(Vector4.One, Panel(Columns(1, 4), Scene3D()), Panel(Columns(0, Width), veil));
        // Columns 1 and 2 show the white camera image and 3 and 4 the paper through its gaps, so a
        // veil of unequal strength would show as different letters.
        Assert.Equal(new('h', Width), Blend(root, camera: "ww.."));
    });

    public enum Place { None, Paper, Page }

    // An illustration can have its layers directly below the root, and some in the paper.
    [Theory, InlineData(Place.None, "hkkhrrrrrrrrr"), InlineData(Place.Paper, "hkkhrrrrrrrrr"), InlineData(Place.Page, "rkkrrrrrrrrrr")]
    public void Each_layer_is_drawn_once_wherever_the_3D_image_is(Place place, string expected) => Run(() =>
    {
        var veil = Layer("kkkk.........");
        veil.Opacity = 0.5f;
        var root = Tree(Vector4.One, veil, Layer(".kk.........."));
        if (place == Place.Paper) root.Nodes[0].Nodes.Add(Scene3D());
        if (place == Place.Page) root.Nodes.Add(Scene3D());
        // An index comes back even if the tree has no 3D image, and that node then serves as the
        // active panel. It gets the whole page as its mask, so the camera image reaches every
        // column.
        var panel = root.Nodes[LayerTree.FindRenderLayerIndex(root)];
        panel.Opacity = 1;
        panel.Mask.Add([0, 0, Width, 0, Width, Height, 0, Height]);
        // Under the veil white becomes h at columns 0 and 3; a second drawing would darken it
        // further. With the 3D image directly in the page, it comes last and its red covers the
        // veil, while its gaps at 1 and 2 show the black layer.
        Assert.Equal(expected, Blend(root, camera: place == Place.Page ? "r..rrrrrrrrrr" : "w..wrrrrrrrrr"));
    });

    [Fact]
    public void Fills_and_placed_images_stay_over_the_3D_image_in_focus_mode() => Run(() =>
    {
        var placed = Layer("y.y");
        placed.LayerType = LayerType.QuadStable;
        // The mask of a placed image is its position. The yellow pixels fall on columns 2 and 4,
        // the second and fourth of the focus image, and the gap between them shows the camera's
        // red.
        placed.Mask.Add([2, 0]);
        var root = Tree(Vector4.One, Panel(Columns(1, 7), Scene3D(), placed), Panel(Columns(6, 4), Fill(Blue)));
        Assert.Equal("ryrywbb", Blend(root, camera: "rrrr..r", Output.Focus));
    });

    [Fact]
    public void A_placed_image_keeps_the_page_around_it_and_a_border_reaches_beyond_its_panel() => Run(() =>
    {
        var placed = Layer("rr.r");
        placed.LayerType = LayerType.QuadStable;
        // The image covers columns 5 to 8, but the panel ends at 7, so its last red pixel is cut
        // off. The border at columns 1 and 8 lies outside the panel and is kept.
        placed.Mask.Add([5, 0]);
        var hidden = Panel(Columns(0, Width), Fill(Blue));
        hidden.Visible = false;
        var panel = Panel(Columns(2, 6), Fill(Green), placed, hidden, Scene3D());
        panel.Path = ".k......k....";
        var root = Tree(Vector4.One, panel, hidden);
        Assert.Equal("wkgggrrgkwwww", Blend(root, camera: "."));
    });

    /// <summary>
    /// The second case lists the same corners backwards. At the centre of the top row, y = 2.5, the
    /// slanted sides are at x = 5 and x = 11, so columns 5 to 10 are red.
    /// </summary>
    [Theory, InlineData(0, 0, 6, 0, 12, 3, 6, 3), InlineData(6, 3, 12, 3, 6, 0, 0, 0)]
    public void A_slanted_panel_masks_its_layers_in_either_winding(params int[] corners) => Run(() =>
    {
        var panel = Panel(default, Fill(Red), Scene3D());
        panel.Mask.Clear();
        panel.Mask.Add(corners.Select(static value => (float)value));
        var root = Tree(Vector4.One, panel);
        Assert.Equal("wwwwwrrrrrrww", Bottom(Context(root), root));
    });

    /// <summary>Runs the steps that no page pipeline uses, on a page that shows one image.</summary>
    sealed class SingleStep(Texture page, string step) : PipelineBase
    {
        public override void Blend(PipelineContext ctx, TovixLayer2D panel)
        {
            // Each run starts from a fresh copy of the page, so an earlier step on the same
            // context leaves no trace. The mask has to exist before the steps that cut by it.
            Drawing.Blit(page, ctx.rtDstBlend);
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
        new SingleStep(page, "cut").Blend(context, panel);
        Assert.Equal("..gby........", Row(context.rtDstBlend));

        // The focus image shows columns 1 to 6, and the mask lets 2 to 4 through, so one empty
        // column comes before the three colours and two after.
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
        var page = RenderTexture.Take(Width, Height, Format.Half);
        // The values cover both parts of the sRGB curve: 0.002 is in the linear part and becomes
        // 0.002 x 12.92 = 0.0258, and 0.214 is in the curved part and becomes 0.5. An encoded
        // alpha would be about 0.54 instead of 0.25.
        page.Clear(new(0.002f, 0.214f, 1, 0.25f));
        new SingleStep(page, "gamma").Blend(context, panel);
        Assert.InRange(Vector4.Distance(new(0.0258f, 0.5f, 1, 0.25f), context.rtTempBlend.Read()[3, 1]), 0, 0.003f);
        context.Release();
    });
}
