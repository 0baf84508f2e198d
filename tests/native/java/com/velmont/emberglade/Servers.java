package com.velmont.emberglade;

import java.io.File;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.stream.Stream;

/** The servers on this machine, where the account "tour" with the password "tour123" has a role. */
final class Servers implements AutoCloseable {
  private Process process;

  /** Puts content that leads to them into `folder`/content. */
  Servers(Path program, Path source, Path folder) throws Exception {
    Path role = Files.writeString(folder.resolve("role.json"), "{\"level\": 9}");
    int base = 30000;
    for (boolean isListening = false; !isListening; base += 100) {
      ProcessBuilder builder =
          new ProcessBuilder(
              program.toString(), "--port-base", "" + base, "--data", folder + "/world", "--content", source.toString(),
              "--prepare", role.toString(), "--with-parent");
      process = builder.redirectError(new File(folder.toFile(), "peer.log")).start();
      String words = process.inputReader().readLine(); // none when the ports are taken
      isListening = words != null && words.startsWith("listening on");
      if (isListening) lead(source, folder.resolve("content"), base);
      if (base > 60000) throw new IOException(Files.readString(folder.resolve("peer.log")));
    }
  }

  @Override
  public void close() {
    process.destroy();
  }

  private static void lead(Path source, Path content, int base) throws IOException {
    Path localization = Files.createDirectories(content.resolve("localization"));
    try (Stream<Path> entries = Stream.concat(Files.list(source), Files.list(source.resolve("localization")))) {
      for (Path entry : (Iterable<Path>) entries::iterator) {
        Path link = content.resolve(source.relativize(entry));
        if (!Files.exists(link)) Files.createSymbolicLink(link, entry);
      }
    }
    Path configuration = localization.resolve("config.xml");
    String text = Files.readString(configuration);
    Files.delete(configuration);
    Files.writeString(
        configuration, text.replace(":7001<", ":" + (base + 1) + "<").replace(":7080/", ":" + (base + 80) + "/"));
  }
}
