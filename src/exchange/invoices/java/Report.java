package xades;

/** What the program asks a class for after its run; it reads the two fields by their names. */
final class Report {
    final int returnValue;
    final String Log;

    Report(int code, String log) {
        returnValue = code;
        Log = log;
    }

    /** A code of SignatureState (signature_verification.hpp) with its reason. */
    static final class Refusal extends Exception {
        final int code;

        Refusal(int code, String reason) {
            super(reason);
            this.code = code;
        }
    }

    interface Work {
        void run() throws Exception;
    }

    static Report of(Work work) {
        try {
            work.run();
            return new Report(0, "");
        } catch (Refusal refusal) {
            return new Report(refusal.code, refusal.getMessage());
        } catch (Exception problem) {
            return new Report(2, problem.toString());
        }
    }
}
