using RuruzAdi.Vision;
using Tovix.Lifter;

// Trains the depth lifters of motion capture. The script "train" beside this file runs it.
const float PhotographShare = 0.35f;

if (args is not [var pictures, var folder])
{
    Console.Error.WriteLine("Usage: Tovix.Lifter PICTURES FOLDER");
    return 2;
}
var photographs = new Photographs(pictures);
Parallel.Invoke(
    () => Train(LinkModel.Hand, HandPoses.Next, samples: 10_000_000),
    // Longer training only learns the photographed poses by heart.
    () => Train(LinkModel.Body, NextBody, samples: 3_000_000));
return 0;

Sample NextBody(Random random) => random.Chance(PhotographShare) ? photographs.Next(random) : BodyPoses.Next(random);

void Train(LinkModel model, Func<Random, Sample> nextSample, int samples)
{
    var lifter = Training.Run(model, nextSample, samples);
    using var file = File.Create(Path.Combine(folder, model.FileName));
    lifter.Network.Save(file);
}
