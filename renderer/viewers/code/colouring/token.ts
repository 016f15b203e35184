/** How a piece of code looks, as custom properties for the light and for the dark theme. */
export type TokenStyle = Readonly<Record<`--${string}`, string>>;

/** A piece of a line. The pieces of a line make up its text. */
export interface Token {
  content: string;
  /** Absent for plain text. */
  style?: TokenStyle;
}

export type TokenLine = readonly Token[];
