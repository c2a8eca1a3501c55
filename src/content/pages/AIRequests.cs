using System.Text.Json.Nodes;

namespace Tovix.Content;

/// <summary>What the AI panel sends to an image generator; the engine fills in the values.</summary>
static class AIRequests
{
    public static void Make(Output output)
    {
        // The fourth piece stands for the view of the camera.
        output.BuiltIn.AddText("tovix3/ai/prompt_positive", "illustration,+clean line art,+full body,+front,+soft light");
        output.BuiltIn.AddData("AI/AIReq", new JsonObject
        {
            ["prompt"] = "",
            ["width"] = 0,
            ["height"] = 0,
            ["control_images"] = new JsonArray(new JsonObject { ["input_image"] = "", ["kind"] = "" }),
        });
        // Servers that take their arguments as one list: an unused one, prompt, height, width, kind and control image.
        output.BuiltIn.AddData("AI/AIReqLocal", new JsonObject
        {
            ["data"] = new JsonArray("", "", 0, 0, "", new JsonObject { ["image"] = "" }),
        });
    }
}
