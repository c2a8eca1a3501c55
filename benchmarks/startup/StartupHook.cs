using System.Reflection;
using System.Reflection.Emit;

/// <summary>
/// The runtime calls this in a program that is started with DOTNET_STARTUP_HOOKS. Once the program rests, all methods that it had to
/// compile are written to the file PROFILE, and it ends.
/// </summary>
static class StartupHook
{
    const int RestMs = 2000;
    const BindingFlags Internal = BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.Instance;

    public static void Initialize()
    {
        var compiled = new CompiledMethods();
        new Thread(() => Record(compiled)) { IsBackground = true }.Start();
    }

    static void Record(CompiledMethods compiled)
    {
        int count;
        do
        {
            count = compiled.Count;
            Thread.Sleep(RestMs);
        }
        while (compiled.Count > count);
        Write(compiled.Take(), Environment.GetEnvironmentVariable("PROFILE")!);
        Environment.Exit(0);
    }

    /// <summary>Writes an assembly with a function that mentions the methods, and another one by which the compiler finds it.</summary>
    static void Write(IEnumerable<nint> handles, string path)
    {
        var assembly = new PersistedAssemblyBuilder(new("startup"), typeof(object).Assembly);
        var module = assembly.DefineDynamicModule("startup");
        var (list, body) = Function("Methods");
        foreach (var method in handles.Select(Find))
            if (method?.DeclaringType != null && method.Module != typeof(StartupHook).Module) Mention(body, method);
        body.Emit(OpCodes.Ret);
        (_, body) = Function("AssemblyDictionary");
        body.Emit(OpCodes.Ldstr, ";");   // The list is for all assemblies, not for some that would be named here.
        Mention(body, list);
        body.Emit(OpCodes.Ret);
        module.CreateGlobalFunctions();
        assembly.Save(path);

        (MethodBuilder, ILGenerator) Function(string name)
        {
            var function = module.DefineGlobalMethod(name, MethodAttributes.Public | MethodAttributes.Static, typeof(void), []);
            return (function, function.GetILGenerator());
        }

        void Mention(ILGenerator body, MethodBase method)
        {
            if (method is MethodInfo function) body.Emit(OpCodes.Ldtoken, function);
            else body.Emit(OpCodes.Ldtoken, module.GetMethodMetadataToken((ConstructorInfo)method));
            body.Emit(OpCodes.Pop);
        }
    }

    // The public way from a handle to its method does not lead to methods of generic types.
    static MethodBase? Find(nint handle)
    {
        var handleType = typeof(object).Assembly.GetType("System.RuntimeMethodHandleInternal")!;
        var typedHandle = Activator.CreateInstance(handleType, Internal, null, [handle], null);
        return (MethodBase?)typeof(object).Assembly.GetType("System.RuntimeType")!
            .GetMethod("GetMethodBase", Internal, [typeof(object).Assembly.GetType("System.RuntimeType")!, handleType])!
            .Invoke(null, [null, typedHandle]);
    }
}
