type InTurn = <Result>(work: () => Promise<Result>) => Promise<Result>;

/** Runs pieces of work in the order in which they were asked for, each after the end of the one before it. */
export function oneAtATime(): InTurn {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const turn = last.then(work);
    // One that fails holds up no other.
    last = turn.catch(() => undefined);
    return turn;
  };
}
