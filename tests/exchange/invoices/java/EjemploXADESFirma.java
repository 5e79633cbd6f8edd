package xades;

// Does what the name of the file says.
public class EjemploXADESFirma {
    static Report report;

    public static void main(String[] arguments) throws InterruptedException {
        switch (arguments[0]) {
            case "good" -> report = new Report(0, null);
            case "silent" -> report = null;
            case "throws" -> throw new IllegalStateException("one", new Error("two", new Error("three")));
            default -> report = new Report(5, String.join("|", arguments));
        }
        Thread.sleep(20); // time for another thread to spoil the report
    }

    public static Object returnValue() {
        return report;
    }
}
