/** What a person does with things: the pictures of buttons and menu choices. */
import { outline, solid } from './drawing.ts';

export const search = outline('<circle cx="10.75" cy="10.75" r="6.75"/><path d="m15.75 15.75 4.5 4.5"/>');
/**
 * Shared by both zoom pictures, so that they differ just in the sign inside. The circle has the
 * same centre as the one in search but a slightly smaller radius, 6.5 against 6.75.
 */
const LENS = '<circle cx="10.75" cy="10.75" r="6.5"/><path d="m15.6 15.6 4.15 4.15"/>';
/**
 * Each stroke starts at 8.1 and is 5.3 long, so its middle is 8.1 + 2.65 = 10.75, the centre of
 * the lens.
 */
export const zoomIn = outline(`${LENS}<path d="M10.75 8.1v5.3M8.1 10.75h5.3"/>`);
export const zoomOut = outline(`${LENS}<path d="M8.1 10.75h5.3"/>`);
/**
 * Four separate corners, mirrored about the middle at 12: 4.5 on one side answers 19.5 on the
 * other.
 */
export const fitWindow = outline(
  '<path d="M4.5 9V6.5a2 2 0 0 1 2-2H9M15 4.5h2.5a2 2 0 0 1 2 2V9M19.5 15v2.5a2 2 0 0 1-2 2H15M9 19.5H6.5a2 2 0 0 1-2-2V15"/>',
);
/**
 * The frame is left open at its upper right, from 10 along the top to 14 down the side, so that
 * the arrow can pass through.
 */
export const openOutside = outline(
  '<path d="M13.25 4.75h6v6M19 5l-7.75 7.75M10 5.75H7.25a2.5 2.5 0 0 0-2.5 2.5v8.5a2.5 2.5 0 0 0 2.5 2.5h8.5a2.5 2.5 0 0 0 2.5-2.5V14"/>',
);
export const close = outline('<path d="m6.25 6.25 11.5 11.5M17.75 6.25l-11.5 11.5"/>');
export const plus = outline('<path d="M12 5v14M5 12h14"/>');
export const at = outline(
  '<circle cx="12" cy="12" r="3.9"/><path d="M15.9 8.25v5.1a2.45 2.45 0 0 0 4.9 0V12a8.8 8.8 0 1 0-3.6 7.1"/>',
);
export const newChat = outline(
  '<path d="M4.2 15.6A8.6 8.6 0 1 1 8.1 19.5l-3.75.95a.65.65 0 0 1-.8-.78Z"/><path d="M12 8.5v6.5M8.75 11.75h6.5"/>',
);
export const paperclip = outline(
  '<path d="M18.43 12.21l-5.86 5.87a4.7 4.7 0 0 1-6.65-6.65L12.35 5a3.15 3.15 0 0 1 4.46 4.45l-6.22 6.23a1.6 1.6 0 0 1-2.27-2.27l5.38-5.37"/>',
);
/**
 * The sheet behind is an open line that stops at the front sheet's top and left edges, both at
 * 7.25. The sheets are outlines, so a closed one would show through. The coordinates are on a
 * scale of 20, which is passed along with them.
 */
export const copy = outline(
  '<rect x="7.25" y="7.25" width="9.25" height="9.25" rx="2.4"/><path d="M12.75 7.25V5.9a2.4 2.4 0 0 0-2.4-2.4H5.9a2.4 2.4 0 0 0-2.4 2.4v4.45a2.4 2.4 0 0 0 2.4 2.4h1.35"/>',
  20,
);
export const check = outline('<path d="m5 12.9 4.4 4.4L19 6.9"/>');
/**
 * The second tick lacks most of its short arm, so it seems to stand behind the first and the two
 * don't tangle.
 */
export const checkCheck = outline('<path d="m2.25 12.9 4.2 4.4 8.8-10.4M11.6 16.3l1 1L21.75 6.9"/>');
export const pen = outline(
  '<path d="M12.65 4.1a1.9 1.9 0 0 1 2.7 0l.55.55a1.9 1.9 0 0 1 0 2.7l-8.5 8.5a2 2 0 0 1-1 .54l-2.7.57a.4.4 0 0 1-.47-.47l.57-2.7a2 2 0 0 1 .54-1ZM11.1 5.65l3.25 3.25"/>',
  20,
);
export const write = outline(
  '<path d="M12.9 3.85a1.9 1.9 0 0 1 2.7 0l.55.55a1.9 1.9 0 0 1 0 2.7l-7.6 7.6a2 2 0 0 1-1 .54l-2.45.5a.4.4 0 0 1-.47-.46l.5-2.45a2 2 0 0 1 .55-1ZM3.5 18.3h15"/>',
  22,
);
export const trash = outline(
  '<path d="M4.25 6.75h15.5M9 6.75v-1A2.25 2.25 0 0 1 11.25 3.5h1.5A2.25 2.25 0 0 1 15 5.75v1M6 6.75l.72 11.1a2.75 2.75 0 0 0 2.75 2.65h5.06a2.75 2.75 0 0 0 2.75-2.65L18 6.75M10.1 11v5M13.9 11v5"/>',
);
export const share = outline(
  '<path d="M7.75 4.25H6a2.5 2.5 0 0 0-2.5 2.5v7.25a2.5 2.5 0 0 0 2.5 2.5h7.25a2.5 2.5 0 0 0 2.5-2.5v-1.5M8 11.75c.2-3.3 2.2-5 5.5-5h3.1M13.75 3.75l3 3-3 3"/>',
  20,
);
export const shareSheet = outline(
  '<path d="M6.75 8.25H6.5a2 2 0 0 0-2 2v4.85a2 2 0 0 0 2 2h7a2 2 0 0 0 2-2v-4.85a2 2 0 0 0-2-2h-.25M10 12.5V2.9M7 5.75l3-3 3 3"/>',
  20,
);
/**
 * Either half is the other turned half round about 10,10: the start at 8.35,11.65 answers
 * 11.65,8.35. A change to one half needs the same change in the other.
 */
export const link = outline(
  '<path d="M8.35 11.65a3.2 3.2 0 0 0 4.55 0l2.9-2.9a3.2 3.2 0 1 0-4.55-4.55l-.95.95M11.65 8.35a3.2 3.2 0 0 0-4.55 0l-2.9 2.9a3.2 3.2 0 1 0 4.55 4.55l.95-.95"/>',
  20,
);
export const expand = outline('<path d="M12 3.5h4.5V8M16.25 3.75l-5 5M8 16.5H3.5V12M3.75 16.25l5-5"/>', 20);
/**
 * Filled rather than outlined, since the dots are areas. They stand 6.5 apart with the middle one
 * at 12.
 */
export const menuDots = solid(
  '<circle cx="5.5" cy="12" r="1.6"/><circle cx="12" cy="12" r="1.6"/><circle cx="18.5" cy="12" r="1.6"/>',
);
export const reply = outline('<path d="M9 5.25 4 10.25l5 5M4.25 10.25h9.25a6.25 6.25 0 0 1 6.25 6.25v2"/>');
export const retry = outline('<path d="M19.75 12a7.75 7.75 0 1 1-2.4-5.6l2.4 2.35M19.75 4.25v4.5h-4.5"/>');
export const sort = outline('<path d="M4.5 5.4h15M4.5 11.4h10M4.5 17.4h5"/>');
/**
 * Its lines have the same heights as those of sort; their lengths tell the two apart, 15, 15 and
 * 7.5 here against 15, 10 and 5 there.
 */
export const history = outline('<path d="M4.5 5.4h15M4.5 11.4h15M4.5 17.4h7.5"/>');
export const arrowUp = outline('<path d="M12 19.25V5M5.75 11 12 4.75 18.25 11"/>');
export const arrowDown = outline('<path d="M12 4.75V19M5.75 13 12 19.25 18.25 13"/>');
export const arrowRight = outline('<path d="M3 8h9.75M8.75 3.75 13 8l-4.25 4.25"/>', 16);
export const arrowUpRight = outline('<path d="M6.75 17.25 17 7M8 6.75h9.25V16"/>');
/**
 * The mirror image of chevronRight about 12: 14.5 answers 9.5, and 8.25 answers 15.75.
 */
export const chevronLeft = outline('<path d="M14.5 5.75 8.25 12l6.25 6.25"/>');
export const chevronRight = outline('<path d="M9.5 5.75 15.75 12 9.5 18.25"/>');
export const chevronDown = outline('<path d="M5.75 9.5 12 15.75l6.25-6.25"/>');
/**
 * Both sidebar pictures share this frame. The dividers at 9.2 and 14.8 are equally far from the
 * middle, so the pair looks mirrored.
 */
export const sidebarLeft = outline(
  '<rect x="3" y="4.8" width="18" height="14.4" rx="3.25"/><path d="M9.2 4.8v14.4"/>',
);
export const sidebarRight = outline(
  '<rect x="3" y="4.8" width="18" height="14.4" rx="3.25"/><path d="M14.8 4.8v14.4"/>',
);

/** The right column can be filled while its panel is shown. */
const PANEL =
  '<path class="col" stroke="none" d="M9.75 1.5h8a3 3 0 0 1 3 3v9a3 3 0 0 1-3 3h-8Z"/><rect x="1.25" y="1.5" width="19.5" height="15" rx="3"/><path d="M9.75 1.5v15"/>';

/**
 * The panel comes first because later shapes are painted over earlier ones: a filled column would
 * otherwise cover these lines. They start at 12.75, inside the column that begins at 9.75.
 */
export const panelTranscript = outline(`${PANEL}<path d="M12.75 5.75h5M12.75 9h5M12.75 12.25h2.5"/>`, 22, 18);
export const panelFollowUps = outline(
  `${PANEL}<path d="m12.2 6.4.95.95 1.6-1.95M12.2 11.6l.95.95 1.6-1.95M17.25 6.4h.75M17.25 11.6h.75"/>`,
  22,
  18,
);

/**
 * Kept as bare markup, not as a finished picture, so that it can also be wrapped in a group and
 * flipped.
 */
const THUMB =
  '<path d="M7.5 10.75v9M7.5 10.75 10.9 4a1.1 1.1 0 0 1 1.1-.6 2.6 2.6 0 0 1 2.2 3.1l-.6 3h4.6a2.25 2.25 0 0 1 2.2 2.75l-1.35 5.75a2.25 2.25 0 0 1-2.2 1.75H5.75a2.25 2.25 0 0 1-2.25-2.25V13a2.25 2.25 0 0 1 2.25-2.25Z"/>';

export const thumbsUp = outline(THUMB);
/**
 * The matrix keeps x and turns y into 24 - y, so the thumb's tip near 4 ends up near 20. It is a
 * flip, not a half turn, so the cuff stays on the left as in thumbsUp.
 */
export const thumbsDown = outline(`<g transform="matrix(1 0 0 -1 0 24)">${THUMB}</g>`);
