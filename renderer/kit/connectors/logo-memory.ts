type ReadLogo = (url: string) => Promise<string | null>;

/** Pictures by their address, for as long as the page lives. However many places show one, it is read once. */
export function createLogoMemory() {
  /** Null where there turned out to be no picture. */
  const known = new Map<string, string | null>();
  const reads = new Map<string, Promise<unknown>>();

  /** A failed read isn't remembered: the next place that wants the picture asks again. */
  function read(url: string, ask: ReadLogo): Promise<unknown> {
    const running = reads.get(url);
    if (running) return running;
    const reading = ask(url)
      .then((picture) => known.set(url, picture))
      .finally(() => reads.delete(url));
    reads.set(url, reading);
    return reading;
  }

  return { known, read };
}
