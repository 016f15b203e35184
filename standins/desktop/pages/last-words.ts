/** The message with which a page's bridge script says that no other will follow. */
export const LAST_WORDS = 'desktop:last-words';
