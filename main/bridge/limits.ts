/**
 * How much a page may send at once. Pages keep to the same numbers, so that a person is told before a request is
 * refused. A limit that belongs to one record stands with that record.
 */
const MIB = 1024 * 1024;

/** Items of one request, where nothing else is said; and of those that delete or save files. */
export const MAX_BATCH = 200;
export const MAX_DELETE = 200;
/** Files saved at once: the person is asked for a folder only once. */
export const MAX_DOWNLOAD = 20_000;
/** Sessions or files tagged, pinned or detached at once; tags taken off at once. */
export const MAX_TAG_ITEMS = 500;
/** Entries of a list of to-dos in the user's own order. */
export const MAX_REORDER = 5000;
/** Transcript lines given to another speaker at once. */
export const MAX_LINES = 500;

/** Characters, as a text's length counts them. */
export const MAX_TITLE = 500;
export const MAX_SEARCH = 500;
export const MAX_TODO_NOTE = 20_000;
export const MAX_NAME = 200;
export const MAX_NAME_PART = 256;
export const MAX_PERSON_NOTES = 20_000;
export const MAX_SHARE_CONTEXT = 20_000;
export const MAX_ACCOUNT_ID = 128;
export const MAX_TERM = 500;
export const MAX_MEMORY_TEXT = 40_000;
export const MAX_IMPORT_LINES = 500;
export const MAX_IMPORT_LINE = 4000;
export const MAX_SUGGESTION_INPUT = 8000;
/** A line of proposed work. */
export const MAX_EDIT_TEXT = 2000;
export const MAX_CHAT_MESSAGE = 20_000;
export const MAX_AGENT_MESSAGE = 32_000;
/** Words that answer what an agent asks. */
export const MAX_AGENT_ANSWER = 4000;
export const MAX_COMMIT_TITLE = 200;
/** What a page may send of the notes of a meeting that is under way. */
export const MAX_LIVE_NOTES = 100_000;

/** Files that go with one message, and the sessions and files that it names. */
export const MAX_AGENT_FILES = 10;
export const MAX_CARRIED_SOURCES = 20;
/** A session takes 20 files; one more is looked at, to say that it is too many. */
export const MAX_SESSION_ATTACHMENTS = 20;
export const MAX_CHECK_FILES = MAX_SESSION_ATTACHMENTS + 1;
export const MAX_FILE_NAME = 255;
/** Characters of one text saved as a file. */
export const MAX_EXPORT = 20_000_000;
export const MAX_PHOTO_BYTES = 2 * MIB;
export const MAX_RECAP_BYTES = 8 * MIB;

/** Pixels: of a point in a window, and of a frame's size. */
export const MAX_COORDINATE = 20_000;
