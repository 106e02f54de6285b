package com.company.Avremux;

// The class as Java programs declare it.
public class IAvremux {
    static {
        System.loadLibrary("AvremuxJni");
    }
    public native int Init();
    public native int Open(int target, Object callback);
    public native int InputData(int port, byte[] data, int length);
    public native int Close(int port);
}
