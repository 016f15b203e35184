export function createReservations() {
  const lastInLine = new Map<string, Promise<unknown>>();
  return {
    isBusy: (directory: string) => lastInLine.has(directory),
    /** Runs the work when everything that was asked for this directory before it has ended, well or badly. */
    async reserve<Result>(directory: string, work: () => Promise<Result>): Promise<Result> {
      const turn = (lastInLine.get(directory) ?? Promise.resolve()).then(work, work);
      lastInLine.set(directory, turn);
      try {
        return await turn;
      } finally {
        if (lastInLine.get(directory) === turn) lastInLine.delete(directory);
      }
    },
  };
}
