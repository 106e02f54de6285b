import com.company.Avremux.IAvremux;
import java.io.ByteArrayOutputStream;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;

// What a Java program does with the converter. Arguments: a stream in, the transport stream that
// must come out of it, and where the second picture begins in what goes in.
public class Scenes {
    static final int TS = 0, MP4 = 3;
    static final IAvremux avremux = new IAvremux();
    static byte[] stream, expected;

    static class Collector {
        final ByteArrayOutputStream all = new ByteArrayOutputStream();
        long user;
        public void invoke(byte[] packet, int length, long user) {
            check(length == packet.length, "the length is that of the packet");
            check(this.user == 0 || this.user == user, "the user value stays");
            this.user = user;
            all.write(packet, 0, length);
        }
    }

    static void check(boolean isTrue, String what) {
        if (!isTrue) throw new AssertionError(what);
    }

    static void feed(int port) {
        for (int at = 0; at < stream.length; at += 10000) {
            byte[] block = Arrays.copyOfRange(stream, at, Math.min(at + 10000, stream.length));
            check(avremux.InputData(port, block, block.length) == 0, "a block is taken");
        }
    }

    static void ports() {
        check(avremux.InputData(0, new byte[1], 1) == 13, "there was no conversion yet");
        check(avremux.Open(MP4, new Collector()) == -1, "MP4 is for files");
        check(avremux.Open(TS, null) == -1, "a callback is needed");
        for (int port = 0; port < 100; ++port)
            check(avremux.Open(TS, new Collector()) == port, "ports are given in order");
        check(avremux.Open(TS, new Collector()) == -1, "there are 100 ports");
        check(avremux.Close(5) == 0 && avremux.Close(5) == 1, "a port is closed once");
        check(avremux.InputData(5, new byte[1], 1) == 4, "a closed port takes nothing");
        check(avremux.Open(TS, new Collector()) == 5, "a closed port is given again");
        check(avremux.InputData(5, null, 1) == 0, "null is no data");
        check(avremux.InputData(5, new byte[9], 10) == 4, "the array isn't that long");
        check(avremux.InputData(5, new byte[9], -1) == 4, "no length is negative");
        for (int port = -1; port <= 100; ++port)
            check(avremux.Close(port) == (port >= 0 && port < 100 ? 0 : 1), "close " + port);
    }

    static void severalThreads() throws Exception {
        List<Throwable> failures = new ArrayList<>();
        List<Thread> threads = new ArrayList<>();
        for (int i = 0; i < 4; ++i) {
            threads.add(new Thread(() -> {
                for (int round = 0; round < 5; ++round) {
                    Collector collector = new Collector();
                    int port = avremux.Open(TS, collector);
                    feed(port);
                    avremux.Close(port);
                    check(Arrays.equals(collector.all.toByteArray(), expected), "the same stream");
                }
            }));
        }
        for (Thread thread : threads) {
            thread.setUncaughtExceptionHandler((t, e) -> { synchronized (failures) { failures.add(e); } });
            thread.start();
        }
        for (Thread thread : threads) thread.join();
        if (!failures.isEmpty()) throw new Exception(failures.get(0));
    }

    static void onePicture(int length) {
        Collector collector = new Collector();
        int port = avremux.Open(TS, collector);
        check(avremux.InputData(port, stream, length) == 0, "a picture is taken");
        avremux.Close(port);
        byte[] packets = collector.all.toByteArray();
        check(packets.length > 0, "what waits for more comes at the end");
        check(Arrays.equals(packets, Arrays.copyOf(expected, packets.length)), "the same beginning");
    }

    static int calls;

    static void exceptionInACallback() {
        int port = avremux.Open(TS, new Object() {
            public void invoke(byte[] packet, int length, long user) {
                ++calls;
                throw new IllegalStateException("from invoke");
            }
        });
        try {
            avremux.InputData(port, stream, stream.length);
            check(false, "the exception comes through");
        } catch (IllegalStateException e) {
            check(calls == 1, "no calls while it is pending");
        }
        avremux.Close(port);

        port = avremux.Open(TS, "a text has no method invoke");
        try {
            avremux.InputData(port, stream, stream.length);
            check(false, "the missing method is told");
        } catch (NoSuchMethodError e) {
        }
        avremux.Close(port);
    }

    static int ownPort;

    static void closeWhileFed() throws Exception {
        calls = 0;
        ownPort = avremux.Open(TS, new Object() {
            public void invoke(byte[] packet, int length, long user) {
                if (++calls == 1) check(avremux.Close(ownPort) == 0, "closed by its own callback");
            }
        });
        avremux.InputData(ownPort, stream, stream.length);
        check(calls > 1, "the block is converted to its end");

        for (int round = 0; round < 20; ++round) {
            int port = avremux.Open(TS, new Collector());
            Thread feeder = new Thread(() -> avremux.InputData(port, stream, stream.length));
            feeder.start();
            avremux.Close(port);
            feeder.join();
        }
    }

    public static void main(String[] arguments) throws Exception {
        stream = Files.readAllBytes(Path.of(arguments[0]));
        expected = Files.readAllBytes(Path.of(arguments[1]));
        avremux.Init();
        ports();
        severalThreads();
        onePicture(Integer.parseInt(arguments[2]));
        exceptionInACallback();
        closeWhileFed();
        feed(avremux.Open(TS, new Collector()));  // left open
        System.out.println("done");
    }
}
