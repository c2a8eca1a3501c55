using Google.Protobuf;

namespace Tovix.Content;

/// <summary>The sample pages that the test harness can open: a layer tree each, with its pictures beside it.</summary>
static class TestPages
{
    const string Folder = "Tovix3TestRes/Test2dTovixLayers";

    public static void Make(Output output)
    {
        (string Type, string Key, PageBuilder Page)[] pages =
        [
            ("Normal", "1", new PageBuilder(1600, 1000)),   // empty: it is opened without compositing
            ("Normal", "2", MeadowPage.Build()),
            ("Manga", "1", MangaPage.Build()),
        ];
        output.File($"{Folder}/test2d", System.Text.Encoding.UTF8.GetBytes(string.Join(';', pages.Select(p => $"{p.Type}_{p.Key}"))));
        output.BuiltIn.AddBytes("OUTPUT", pages[^1].Page.Root.ToByteArray());
        foreach (var (type, key, page) in pages)
        {
            output.File($"{Folder}/{type}/{key}/OUTPUT.bytes", page.Root.ToByteArray());
            foreach (var (name, png) in page.PaintPictures()) output.File($"{Folder}/{type}/{key}/{name}", png);
        }
    }
}
