namespace Tovix.Content;

/// <summary>
/// Orders triangles so that those which share vertices follow each other. A driver keeps the results for only a few recent vertices, and
/// transforms each of the others again.
/// </summary>
/// <remarks>It grows fans around one vertex after another, after Sander, Nehab and Barczak's "Tipsify".</remarks>
static class TriangleOrder
{
    const int CacheSize = 24;

    public static int[] Optimize(int[] indices)
    {
        if (indices.Length < 3 * CacheSize) return indices;
        var vertexCount = indices.Max() + 1;
        // The triangles of each vertex, as one list.
        var firstOf = new int[vertexCount + 1];
        foreach (var vertex in indices) firstOf[vertex + 1]++;
        for (var i = 0; i < vertexCount; i++) firstOf[i + 1] += firstOf[i];
        var trianglesOf = new int[indices.Length];
        var left = new int[vertexCount];
        for (var i = 0; i < indices.Length; i++) trianglesOf[firstOf[indices[i]] + left[indices[i]]++] = i / 3;

        var ordered = new int[indices.Length];
        var length = 0;
        var isDone = new bool[indices.Length / 3];
        var usedAt = new int[vertexCount];
        var time = CacheSize + 1;
        var recent = new Stack<int>();
        var next = 0;
        for (var centre = indices[0]; centre >= 0;)
        {
            var fanStart = length;
            foreach (var triangle in trianglesOf.AsSpan(firstOf[centre]..firstOf[centre + 1]))
            {
                if (isDone[triangle]) continue;
                isDone[triangle] = true;
                foreach (var vertex in indices.AsSpan(3 * triangle, 3))
                {
                    ordered[length++] = vertex;
                    recent.Push(vertex);
                    left[vertex]--;
                    if (time - usedAt[vertex] > CacheSize) usedAt[vertex] = time++;
                }
            }
            centre = -1;
            // The vertex that will have left the cache soonest, but not before its own fan is complete.
            var best = -1;
            foreach (var vertex in ordered.AsSpan(fanStart..length))
            {
                if (left[vertex] == 0) continue;
                var age = time - usedAt[vertex];
                if (age + 2 * left[vertex] > CacheSize) age = 0;
                if (age <= best) continue;
                best = age;
                centre = vertex;
            }
            while (centre < 0 && recent.TryPop(out var vertex))
                if (left[vertex] > 0) centre = vertex;
            for (; centre < 0 && next < vertexCount; next++)
                if (left[next] > 0) centre = next;
        }
        return ordered;
    }
}
