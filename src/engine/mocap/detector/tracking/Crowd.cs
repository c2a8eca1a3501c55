using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>Everybody whom a picture shows.</summary>
static class Crowd
{
    const int MaxPeople = 8;
    const int MaxPeopleAtGlance = 3;
    const float MetersBeside = 1;
    const int MaxPeopleInStrip = 2;
    const float StripAspect = 0.4f;
    const float StripStep = 0.4f;   // in widths of a strip

    // Somebody whose points lie on the limbs of others is one of them, or a mixture of people.
    const float MetersToLimb = 0.12f;
    const float MetersToChest = 0.15f;
    const float ShareOnLimbs = 0.6f;

    const int BlockPx = 4;
    const float MetersToPaint = 0.15f;
    const uint Paint = 0x01808080;   // A grey that the network does not notice. No photograph has its alpha.
    const float MetersToCut = 0.08f;
    const int MinPaintedAround = 3;   // of nine places

    const float MuchClearer = 1.3f;

    const float MinMetersToEdge = 0.1f;   // from the middle of the chest

    // Whoever is smaller than that beside the largest person is not in front.
    const float ShareOfLargest = 0.75f;

    /// <summary>
    /// Finds people in the whole picture and in upright strips of it. In a strip, fewer neighbours confuse the network, which is made for
    /// one person.
    /// </summary>
    public static List<DetectedPerson> Find(BodyNetwork network, Pixels picture)
    {
        var seen = See(network, picture, left: 0, picture.Width, MaxPeople);
        if (seen.Length == 0) return [];
        // Strips would cut up somebody who lies or does a flip.
        if (LookCloser(network, picture, seen) is [{ IsUpright: false }] lying) return lying;
        var width = Math.Min(picture.Width, (int)(picture.Height * StripAspect));
        var steps = (int)MathF.Ceiling((picture.Width - width) / (width * StripStep));
        var strips = Enumerable.Range(0, steps + 1).SelectMany(i =>
            See(network, picture, (picture.Width - width) * i / Math.Max(1, steps), width, MaxPeopleInStrip));
        return LookCloser(network, picture, seen.Concat(strips));
    }

    /// <summary>Finds those who touch somebody, and whom the network has mixed up with others so far.</summary>
    public static List<DetectedPerson> FindBeside(BodyNetwork network, DetectedPerson person, Pixels picture)
    {
        var middle = (int)person.Chest.X;
        var width = (int)(MetersBeside * person.PixelsPerMeter);
        return LookCloser(network, picture, [.. Beside(middle - width, middle), .. Beside(middle, middle + width)]);

        DetectedPerson[] Beside(int from, int to)
        {
            (from, to) = (Math.Max(0, from), Math.Min(picture.Width, to));
            return to - from < width / 3 ? [] : See(network, picture, from, to - from, MaxPeopleInStrip);
        }
    }

    /// <summary>Looks at the whole picture only, which takes a fraction of the time.</summary>
    public static List<DetectedPerson> Glance(BodyNetwork network, Pixels picture) =>
        LookCloser(network, picture, See(network, picture, left: 0, picture.Width, MaxPeopleAtGlance));

    /// <summary>Adds somebody unless they are known and were seen about as clearly before.</summary>
    public static void Add(List<DetectedPerson> people, DetectedPerson person)
    {
        if (!person.IsSomebody) return;
        var same = people.FindIndex(known => IsPartOf([known], person));
        if (same < 0) people.Add(person);
        else if (person.Clarity > MuchClearer * people[same].Clarity) people[same] = person;
    }

    /// <summary>
    /// The largest person; of several who are about as large, the one nearest to the middle. Whom a picture shows only from the chest down
    /// is not the one it is about, unless there is nobody else.
    /// </summary>
    public static DetectedPerson? InFront(IReadOnlyCollection<DetectedPerson> people, Pixels picture)
    {
        var shown = people.Where(person => Crop.IsInside(picture, person.Chest, MinMetersToEdge * person.PixelsPerMeter)).ToArray();
        if (shown.Length > 0) people = shown;
        var minSize = ShareOfLargest * people.Select(static person => person.PixelsPerMeter).DefaultIfEmpty().Max();
        return people.Where(person => person.PixelsPerMeter >= minSize)
            .MinBy(person => MathF.Abs(person.Chest.X - picture.Width / 2f));
    }

    /// <summary>
    /// A copy of the picture in which everybody else is painted out. In company, the network gives people the limbs of their neighbours.
    /// </summary>
    public static Pixels ShowOnly(DetectedPerson person, IEnumerable<DetectedPerson> people, Pixels picture)
    {
        var others = people.Where(other => !HasSameChest(person, other)).ToArray();
        if (others.Length == 0) return picture;
        var copy = new Pixels(picture.Width, picture.Height, [.. picture.Bytes]);
        for (var top = 0; top < picture.Height; top += BlockPx)
            for (var left = 0; left < picture.Width; left += BlockPx)
            {
                var place = new Vector2(left + BlockPx / 2, top + BlockPx / 2);
                var nearest = others.Min(other => other.MetersTo(place));
                if (nearest > MetersToPaint || nearest >= person.MetersTo(place)) continue;
                for (var y = top; y < Math.Min(top + BlockPx, picture.Height); y++)
                {
                    var row = (picture.Height - 1 - y) * picture.Width;
                    var pixels = MemoryMarshal.Cast<byte, uint>(copy.Bytes.AsSpan());
                    pixels[(row + left)..(row + Math.Min(left + BlockPx, picture.Width))].Fill(Paint);
                }
            }
        return copy;
    }

    /// <summary>
    /// Hides arms that vanish behind somebody who was painted out. The network guesses their joints at the border of the paint.
    /// </summary>
    public static KeyPoint[] HideCutArms(KeyPoint[] points, float pixelsPerMeter, Pixels picture)
    {
        var reach = MetersToCut * pixelsPerMeter;
        return [.. points.Select((point, i) =>
            i is >= LinkModel.Elbow and < LinkModel.Hip && IsCut(point.Position) ? point with { IsVisible = false } : point)];

        bool IsCut(Vector2 place)
        {
            var painted = 0;
            for (var y = -1; y <= 1; y++)
                for (var x = -1; x <= 1; x++)
                    if (IsPainted(picture, place + new Vector2(x, y) * reach)) painted++;
            return painted >= MinPaintedAround;
        }
    }

    static bool IsPainted(Pixels picture, Vector2 place) => Crop.IsInside(picture, place, border: 0)
        && MemoryMarshal.Cast<byte, uint>(picture.Bytes)[(picture.Height - 1 - (int)place.Y) * picture.Width + (int)place.X] == Paint;

    /// <summary>Those of whom something can be seen in a strip.</summary>
    static DetectedPerson[] See(BodyNetwork network, Pixels picture, int left, int width, int maxPeople)
    {
        var strip = picture;
        if (width < picture.Width)
        {
            strip = new(width, picture.Height);
            for (var y = 0; y < picture.Height; y++)
                picture.Bytes.AsSpan((y * picture.Width + left) * 4, width * 4).CopyTo(strip.Bytes.AsSpan(y * width * 4));
        }
        var offset = new Vector2(left, 0);
        var place = Crop.Whole(strip);
        return
        [
            .. from raw in network.DetectAll(strip, place, maxPeople)
               where raw.Any(DetectedPerson.IsUsable)
               let points = Array.ConvertAll(raw, point => point with { Position = point.Position + offset })
               select new DetectedPerson(place with { Center = place.Center + offset }, points),
        ];
    }

    static List<DetectedPerson> LookCloser(BodyNetwork network, Pixels picture, IEnumerable<DetectedPerson> seen)
    {
        var people = new List<DetectedPerson>();
        foreach (var far in seen.OrderByDescending(static person => person.Clarity))
        {
            if (people.Exists(known => IsPartOf([known], far))) continue;
            var place = DetectedPerson.CropAround(far.Points);
            var near = new DetectedPerson(place, network.DetectAll(picture, place, 1, far.Nose)[0]);
            var person = near.Clarity > far.Clarity ? near : far;
            if (person is { IsSomebody: true, HasUpperBody: true } && !IsPartOf(people, person)) people.Add(person);
        }
        return people;
    }

    static bool HasSameChest(DetectedPerson person, DetectedPerson other) =>
        Vector2.Distance(person.Chest, other.Chest) < MetersToChest * person.PixelsPerMeter;

    /// <summary>Whether the other one is among these people, or a mixture of them.</summary>
    public static bool IsPartOf(List<DetectedPerson> people, DetectedPerson other)
    {
        if (people.Exists(person => HasSameChest(person, other))) return true;
        var usable = Array.FindAll(other.Points, DetectedPerson.IsUsable);
        var onLimbs = usable.Count(point => people.Exists(person => person.MetersTo(point.Position) < MetersToLimb));
        return onLimbs >= ShareOnLimbs * usable.Length;
    }
}
