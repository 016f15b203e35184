export interface Reservations {
  /** Runs the work when everything that was asked for this directory before it has ended, well or badly. */
  reserve: <Result>(directory: string, work: () => Promise<Result>) => Promise<Result>;
  isBusy: (directory: string) => boolean;
}

export function createReservations(): Reservations {
  const lastInLine = new Map<string, Promise<unknown>>();
  return {
    isBusy: (directory) => lastInLine.has(directory),
    async reserve(directory, work) {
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
