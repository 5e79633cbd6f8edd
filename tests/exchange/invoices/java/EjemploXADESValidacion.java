package xades;

// Does what the name of the file says.
public class EjemploXADESValidacion {
    static Report report;

    public static void main(String[] arguments) {
        if (arguments[0].endsWith("throws"))
            throw new IllegalStateException();
        report = new Report(arguments[0].endsWith("good") ? 0 : 7, "no vale");
    }

    public static Object returnValue() {
        return report;
    }
}
