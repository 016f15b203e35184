/** What the back end keeps of a meeting's notes, in bytes of UTF-8. */
export const MAX_LIVE_NOTES_BYTES = 32 * 1024;
