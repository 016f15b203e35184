/** How far the answer to a question from the meeting's panel has come. */
export interface LiveAskAnswer {
  meetingId: string;
  /** The panel's id of the question. The same one again means "try again". */
  requestId: string;
  question: string;
  /** The answer so far, with names in the place of its references. */
  text: string;
  /** Only "done" is final: a question that failed may go out again by itself. */
  status: 'thinking' | 'streaming' | 'done' | 'failed';
  error?: string;
}
