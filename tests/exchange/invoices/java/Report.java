package xades;

// The classes of this folder stand in for the administration's libraries.
class Report {
    int returnValue;
    String Log;

    Report(int code, String log) {
        returnValue = code;
        Log = log;
    }
}
