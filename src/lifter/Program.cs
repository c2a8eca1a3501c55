using RuruzAdi.Vision;
using Tovix.Lifter;

// Trains the depth lifters of motion capture on random poses, and writes them to the given folder. The build runs it.
if (args is not [var folder])
{
    Console.Error.WriteLine("Usage: Tovix.Lifter FOLDER");
    return 2;
}
Directory.CreateDirectory(folder);
Parallel.Invoke(() => Train(LinkModel.Body, BodyPoses.Next), () => Train(LinkModel.Hand, HandPoses.Next));
return 0;

void Train(LinkModel model, Func<Random, Sample> nextSample)
{
    var lifter = Training.Run(model, nextSample);
    var path = Path.Combine(folder, model.FileName);
    // An interrupted build must not leave a partial file that counts as up to date.
    using (var file = File.Create($"{path}.new")) lifter.Network.Save(file);
    File.Move($"{path}.new", path, overwrite: true);
}
