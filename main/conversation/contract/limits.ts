/**
 * What the back end accepts of messages, compositions and proposals. This module imports nothing, since the
 * limits refer to each other and both the record checks and the pages need them.
 */

/** Code points. */
export const MESSAGE_LIMITS = { messageChars: 2000, endChars: 5000, excerptChars: 120 } as const;

/** Recipients of one message; code points of texts; seconds between two runs of a check. */
export const THREAD_LIMITS = {
  recipients: 5,
  messageChars: MESSAGE_LIMITS.messageChars,
  replyChars: 100_000,
  noteChars: 500,
  checkCommandChars: 2000,
  checkAboutChars: 200,
  checkEveryMinS: 60,
  checkEveryMaxS: 86_400,
} as const;

/** Counts of entries; code points of texts. */
export const COMPOSITION_LIMITS = {
  parts: 64,
  quotes: 5,
  textChars: 32_000,
  quoteChars: 4000,
  recipients: THREAD_LIMITS.recipients,
  attachments: 10,
  todos: 10,
  sources: 20,
} as const;

/** Counts of entries; code points of texts. */
export const PROPOSAL_LIMITS = {
  taskChars: 240,
  factChars: 200,
  lineChars: 500,
  facts: 4,
  doneWhenMin: 1,
  doneWhen: 5,
  needsOk: 2,
  limits: 2,
  lineEventIds: 3,
  briefChars: 6000,
  titleChars: 120,
  ownerWhyChars: 160,
  ownerClues: 6,
  rowsPerSession: 4,
  rowsPerCard: 6,
  rowsPerStart: 6,
  reviewEntries: 20,
  skippedReasonChars: 60,
} as const;
