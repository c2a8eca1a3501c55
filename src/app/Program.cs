Console.WriteLine("Tovix");
