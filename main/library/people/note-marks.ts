/** What notes hold that isn't meant to be read as it stands. */

/** A speaker whom the notes know only by number, or the user. */
export const SPEAKER_TOKEN = /\[(?:You|Speaker (\d+))\]/g;

/** Where a sentence was taken from. */
export const CITATION_MARKER = / ?@\[(?:session|file):[^\s[\]]{1,64}\]/g;
