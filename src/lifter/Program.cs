using RuruzAdi.Vision;
using Tovix.Lifter;

// Trains the depth lifters of motion capture. The script "train" beside this file runs it.
if (args is not [var folder, .. { Length: > 0 } pictures])
{
    Console.Error.WriteLine("Usage: Tovix.Lifter FOLDER PICTURES...");
    return 2;
}
var photographs = new Photographs(pictures);
Train(LinkModel.Body, photographs.Next, samples: 20_000_000);
Train(LinkModel.Hand, HandPoses.Next, samples: 9_000_000);
return 0;

void Train(LinkModel model, Func<Random, Sample> nextSample, int samples)
{
    var lifter = Training.Run(model, nextSample, samples);
    using var file = File.Create(Path.Combine(folder, model.FileName));
    lifter.Network.Save(file);
}
