type Attributes = Record<string, string | number | boolean>;

/** Runs a piece of work as a named operation, which notes by itself how it went, and gives what the work gives. */
export type Trace = <Result>(
  name: string,
  work: (note: (outcome: Attributes) => void) => Result,
  attributes?: Attributes,
) => Result;

/** Runs an operation where nothing records the operations. */
export const untraced: Trace = (_name, work) => work(() => undefined);
