export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type HtmlSource =
  { kind: 'file'; fileId: string } | { kind: 'output'; sessionId: string; outputId: string };

/** Where a page shows an HTML file. The core draws it over the page, so that it can't touch the page. */
export interface FrameRequest {
  source: HtmlSource;
  /** Tells several viewers of the same file apart. */
  frameId?: string;
  /** The part in view; none takes the frame away. */
  bounds: Rectangle | null;
  /** The whole file, from the corner of the part in view. */
  contentBounds?: Rectangle;
  /** The page draws something over it. */
  covered?: true;
}

/** A picture of the frame, to show while it is covered. */
export interface FrameAnswer {
  snapshot?: string;
}
