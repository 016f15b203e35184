/** One thing that must stay fast. `run` measures a ratio, ours to the least that this machine could do, or milliseconds of work. */
export interface Benchmark {
  name: string;
  /** None for a figure that is only watched. */
  limit?: number;
  run: () => number | Promise<number>;
}
