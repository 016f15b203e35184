/** How ids are written. Those that the back end makes are lower-case; others may hold either case. */
export const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;
export const UUID_IN_ANY_CASE = new RegExp(UUID, 'i');
export const UUID_V7 = /^[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** Enough to tell a slip from an address. Whether somebody has it, only a letter finds out. */
export const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
