/** States, places, people and things that a row speaks of. */
import { outline, solid } from './drawing.ts';

export const circle = outline('<circle cx="27" cy="27" r="20"/>', 54);
export const circleDone = outline(
  '<circle cx="27" cy="27" r="20"/><path d="m18 28 6.25 6.25L36.5 20.5"/>',
  54,
);
export const clock = outline('<circle cx="9" cy="9" r="6.5"/><path d="M9 5.25V9l2.4 1.5"/>', 18);
export const scheduled = outline('<circle cx="12" cy="12" r="8.6"/><path d="M12 7v5l3.25 2"/>');
export const createdAt = outline(
  '<rect x="2.5" y="3.9" width="13" height="11.4" rx="2.6"/><path d="M2.5 7.5h13M6 2.2v2.9M12 2.2v2.9"/>',
  18,
);
export const pin = outline(
  '<path d="M10.99 2.78L14.98 6.12M11.53 3.23L9.09 6.14C8.32 7.06 6.32 6.17 5.16 7.55L11.29 12.69C12.45 11.31 11.23 9.5 12 8.58L14.44 5.67M8.23 10.12L4.89 14.1"/>',
  18,
);
export const cloudOff = outline(
  '<path d="M6.9 8.6a4.9 4.9 0 0 0 .1 9.65h9.6M10 6.1a6 6 0 0 1 7.9 4.65 3.95 3.95 0 0 1 2.3 6.5M4 4l16 16"/>',
);
export const moon = outline('<path d="M20 14.2A8.5 8.5 0 1 1 9.8 4a6.75 6.75 0 0 0 10.2 10.2Z"/>');

export const warning = outline('<circle cx="20" cy="20" r="14.4"/><path d="M20 12.75v8.5M20 27v.05"/>', 40);
export const error = outline(
  '<circle cx="21.5" cy="21.5" r="18"/><path d="M21.5 12.5v10.6M21.5 30.2v.05"/>',
  50,
  50,
  -3.5,
);
export const infoCircle = outline('<circle cx="8" cy="8" r="6"/><path d="M8 7.5v3.4M8 5.1v.02"/>', 16);
export const help = outline(
  '<circle cx="12" cy="12" r="8.6"/><path d="M9.5 9.7a2.55 2.55 0 0 1 5 .7c0 1.7-2.5 2-2.5 3.6M12 16.6v.02"/>',
);
export const bell = outline(
  '<path d="M12 3.5a6.1 6.1 0 0 1 6.1 6.1c0 3.6.95 5.15 1.85 6.2.5.6.1 1.45-.65 1.45H4.7c-.75 0-1.15-.85-.65-1.45.9-1.05 1.85-2.6 1.85-6.2A6.1 6.1 0 0 1 12 3.5ZM9.6 20.25a2.75 2.75 0 0 0 4.8 0"/>',
);
export const sparkles = outline(
  '<path d="M10 5c.75 4.35 2.15 5.75 6.5 6.5-4.35.75-5.75 2.15-6.5 6.5-.75-4.35-2.15-5.75-6.5-6.5C7.85 10.75 9.25 9.35 10 5ZM18 3.25v4M16 5.25h4M18.5 16.25v3.5M16.75 18h3.5"/>',
);
export const eye = outline(
  '<path d="M2.75 12C4.6 8.1 7.9 5.75 12 5.75S19.4 8.1 21.25 12c-1.85 3.9-5.15 6.25-9.25 6.25S4.6 15.9 2.75 12Z"/><circle cx="12" cy="12" r="2.9"/>',
);
export const terminal = outline('<path d="m5 6.25 5.6 5.6L5 17.45M12.6 17.45H19"/>');
export const plug = outline('<path d="M9 3.25v4.5M15 3.25v4.5M6 7.75h12v3.5a6 6 0 0 1-12 0ZM12 17.25v3.5"/>');
export const robot = outline(
  '<rect x="4" y="8" width="16" height="11.7" rx="3.5"/><path d="M12 8V5M9 12.75v2M15 12.75v2"/><circle cx="12" cy="3.9" r="1.1"/>',
);
export const subtasks = outline(
  '<path d="M5.5 3.5v10.25a3.5 3.5 0 0 0 3.5 3.5h3.25M5.5 4.25A3.5 3.5 0 0 0 9 7.75h3.25"/><circle cx="15.75" cy="7.75" r="2.75"/><circle cx="15.75" cy="17.25" r="2.75"/>',
);
export const mapPin = outline(
  '<path d="M12 21c4.3-4.2 7-7.55 7-11a7 7 0 1 0-14 0c0 3.45 2.7 6.8 7 11Z"/><circle cx="12" cy="10" r="2.5"/>',
);
export const user = outline(
  '<circle cx="12" cy="8" r="4"/><path d="M4.5 20.25c.85-3.65 3.75-5.75 7.5-5.75s6.65 2.1 7.5 5.75"/>',
);
export const userSolid = solid(
  '<circle cx="12" cy="7.5" r="4.5"/><path d="M3.6 19.6C4.6 15.9 7.8 13.75 12 13.75s7.4 2.15 8.4 5.85a1.1 1.1 0 0 1-1.1 1.4H4.7a1.1 1.1 0 0 1-1.1-1.4Z"/>',
);
export const people = outline(
  '<circle cx="9" cy="8.25" r="3.5"/><path d="M2.75 19.25c.7-3.1 3.1-4.9 6.25-4.9s5.55 1.8 6.25 4.9M15.25 4.95a3.5 3.5 0 0 1 0 6.6M17.75 14.8c1.85.75 3.05 2.25 3.5 4.45"/>',
);
export const document = outline(
  '<path d="M11.25 2.6h-4.5A2.25 2.25 0 0 0 4.5 4.85v10.3a2.25 2.25 0 0 0 2.25 2.25h6.5a2.25 2.25 0 0 0 2.25-2.25V6.85ZM11.25 2.6v2.5A1.75 1.75 0 0 0 13 6.85h2.5"/>',
  20,
);
export const gear = outline(
  '<path d="M10.67 3.1A9 9 0 0 1 13.33 3.1L13.55 5.28A6.9 6.9 0 0 1 15.66 6.15L17.35 4.77A9 9 0 0 1 19.23 6.65L17.85 8.34A6.9 6.9 0 0 1 18.72 10.45L20.9 10.67A9 9 0 0 1 20.9 13.33L18.72 13.55A6.9 6.9 0 0 1 17.85 15.66L19.23 17.35A9 9 0 0 1 17.35 19.23L15.66 17.85A6.9 6.9 0 0 1 13.55 18.72L13.33 20.9A9 9 0 0 1 10.67 20.9L10.45 18.72A6.9 6.9 0 0 1 8.34 17.85L6.65 19.23A9 9 0 0 1 4.77 17.35L6.15 15.66A6.9 6.9 0 0 1 5.28 13.55L3.1 13.33A9 9 0 0 1 3.1 10.67L5.28 10.45A6.9 6.9 0 0 1 6.15 8.34L4.77 6.65A9 9 0 0 1 6.65 4.77L8.34 6.15A6.9 6.9 0 0 1 10.45 5.28Z"/><circle cx="12" cy="12" r="2.9"/>',
);
