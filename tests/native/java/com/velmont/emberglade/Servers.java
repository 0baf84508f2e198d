package com.velmont.emberglade;

import java.io.File;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.stream.Stream;

/** The test servers. On them, the account "tour" with the password "tour123" has a role. */
final class Servers implements AutoCloseable {
  private Process process;

  /** Starts the servers on free ports, and creates the game's content in `folder`/content, with their addresses. */
  Servers(Path program, Path source, Path folder) throws Exception {
    Path role = Files.writeString(folder.resolve("role.json"), "{\"level\": 9}");
    int portBase = 30000;
    for (boolean isListening = false; !isListening; portBase += 100) {
      ProcessBuilder builder =
          new ProcessBuilder(
              program.toString(), "--port-base", "" + portBase, "--data", folder + "/world",
              "--content", source.toString(), "--prepare", role.toString(), "--with-parent");
      process = builder.redirectError(new File(folder.toFile(), "peer.log")).start();
      String firstLine = process.inputReader().readLine(); // null if the ports are in use
      isListening = firstLine != null && firstLine.startsWith("listening on");
      if (isListening) createContent(source, folder.resolve("content"), portBase);
      if (portBase > 60000) throw new IOException(Files.readString(folder.resolve("peer.log")));
    }
  }

  @Override
  public void close() {
    process.destroy();
  }

  // Creates links to all files of the source, except for the configuration. Copies that file with the servers' ports.
  private static void createContent(Path source, Path content, int portBase) throws IOException {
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
        configuration,
        text.replace(":7001<", ":" + (portBase + 1) + "<").replace(":7080/", ":" + (portBase + 80) + "/"));
  }
}
