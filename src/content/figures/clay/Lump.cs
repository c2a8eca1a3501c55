using System.Numerics;

namespace Tovix.Content;

enum Work { Add, Cut, Keep, Raise, Comb }

/// <summary>One step of a sculptor. Raising lifts the surface by a height that runs out over a width; adding, cutting and keeping join with a fillet.</summary>
sealed record Stroke(Work Work, Form Form, float Fillet, float Height, float Width);

/// <summary>Strokes that make one thing: a limb of its own, or work on all that is there already.</summary>
sealed class Lump
{
    public bool OnBody { get; init; }
    public Vector3 Origin { get; init; }
    public float Scale { get; init; } = 1;
    /// <summary>Joins a limb to the rest.</summary>
    public float Fillet { get; init; }

    public Stroke[] Strokes
    {
        get;
        set
        {
            field = value;
            var solids = value.Where(s => s.Work is Work.Add or Work.Raise).Select(s => s.Form).ToArray();
            if (solids.Length == 0) return;
            Center = (solids.Select(f => f.Center - new Vector3(f.Reach)).Aggregate(Vector3.Min) + solids.Select(f => f.Center + new Vector3(f.Reach)).Aggregate(Vector3.Max)) / 2;
            Reach = solids.Max(f => (f.Center - Center).Length() + f.Reach) + (OnBody ? 3 : 0);
        }
    } = [];

    Vector3 Center { get; set; }
    float Reach { get; set; }

    /// <summary>The distance once this is done to a body that was <paramref name="d"/> away.</summary>
    public float Shape(Vector3 p, float d)
    {
        p -= Origin;
        if (OnBody) return (p - Center).Length() - Reach < 4 ? Run(p, d) : d;
        p /= Scale;
        return ((p - Center).Length() - Reach) * Scale > d + Fillet ? d : Form.Join(d, Run(p, 60) * Scale, Fillet);
    }

    /// <summary>
    /// The same for places within a ball, without the strokes that cannot change anything there. Null when none is left.
    /// </summary>
    /// <param name="slack">How much distances may differ within the ball.</param>
    /// <param name="lowest">The least distance to the whole body there, and the greatest.</param>
    public Lump? Near(Vector3 center, float slack, float lowest, float highest)
    {
        var p = (center - Origin) / Scale;
        var near = Array.FindAll(Strokes, stroke =>
        {
            if (stroke.Work is Work.Keep or Work.Comb) return true;
            var away = stroke.Form.Distance(p) * Scale - slack;
            return stroke.Work switch
            {
                Work.Add => away <= highest + stroke.Fillet + Fillet,
                Work.Cut => away <= stroke.Fillet - lowest,
                _ => away <= stroke.Width,
            };
        });
        if (!Array.Exists(near, s => OnBody || s.Work == Work.Add)) return null;
        return new() { OnBody = OnBody, Origin = Origin, Scale = Scale, Fillet = Fillet, Strokes = near };
    }

    float Run(Vector3 p, float d)
    {
        foreach (var stroke in Strokes)
        {
            var atLeast = (p - stroke.Form.Center).Length() - stroke.Form.Reach;
            switch (stroke.Work)
            {
                case Work.Add when atLeast < d + stroke.Fillet: d = Form.Join(d, stroke.Form.Distance(p), stroke.Fillet); break;
                case Work.Cut when atLeast < stroke.Fillet - d: d = -Form.Join(-d, stroke.Form.Distance(p), stroke.Fillet); break;
                case Work.Keep: d = -Form.Join(-d, -stroke.Form.Distance(p), stroke.Fillet); break;
                case Work.Comb when d < 3: d -= stroke.Height * stroke.Form.Distance(p); break;
                case Work.Raise when atLeast < stroke.Width && d < 6:
                    var away = MathF.Max(0, stroke.Form.Distance(p)) / stroke.Width;
                    if (away < 1) d -= stroke.Height * (1 - away * away) * (1 - away * away);
                    break;
            }
        }
        return d;
    }
}
