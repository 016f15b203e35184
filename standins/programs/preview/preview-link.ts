/** What the preview program shows on the computer. */
export type PreviewNews =
  { kind: 'shown'; title: string } | { kind: 'closed' } | { kind: 'shared'; path: string };

/** The person closes the preview's window. */
export type PreviewPress = 'close';
