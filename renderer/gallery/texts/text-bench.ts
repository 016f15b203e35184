/** What tests and benchmarks do with drawn text in a real browser. The group "any-text" offers it. */
export interface TextBench {
  /** Draws a text with everything around it that texts can lead to. */
  show: (source: string) => void;
  /** What clicks in the text have asked for since this was last asked. */
  takeRequests: () => unknown[][];
  /** Copies notes that are only there a moment after the copy was asked for. */
  copyNotes: (title: string, notes: string) => Promise<void>;

  /** Milliseconds of the bare parser. */
  parse: (source: string) => number;
  /** Milliseconds until every line that is in sight has its place on the page. */
  draw: (source: string) => number;
  /** Milliseconds of a text that arrives in so many pieces and is drawn after each. */
  stream: (source: string, pieces: number) => number;
}

declare global {
  interface Window {
    textBench: TextBench;
  }
}
