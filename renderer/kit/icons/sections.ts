/** The sections of the main window, each with a filled form for the section that is shown. */
import { outline, solid } from './drawing.ts';

export const sessions = outline(
  '<path d="M8.75 4.75h10.5a4.5 4.5 0 0 1 4.5 4.5v6.75a4.5 4.5 0 0 1-4.5 4.5h-5.5l-4.1 3.35a.55.55 0 0 1-.9-.43V20.5a4.5 4.5 0 0 1-4.5-4.5V9.25a4.5 4.5 0 0 1 4.5-4.5Z"/><path d="M9.5 10.5h9M9.5 14.7h5.5"/>',
  28,
);
export const sessionsActive = solid(
  '<path fill-rule="evenodd" d="M8.75 3.8h10.5a5.45 5.45 0 0 1 5.45 5.45V16a5.45 5.45 0 0 1-5.45 5.45h-5.17l-3.83 3.13a1.5 1.5 0 0 1-2.45-1.16v-2.06A5.45 5.45 0 0 1 3.3 16V9.25A5.45 5.45 0 0 1 8.75 3.8ZM9.5 9.55a.95.95 0 0 0 0 1.9h9a.95.95 0 0 0 0-1.9ZM9.5 13.75a.95.95 0 0 0 0 1.9H15a.95.95 0 0 0 0-1.9Z"/>',
  28,
);

const TICKED_LINES = '<path d="m8.4 10.6 1.5 1.5 2.6-3M8.4 17.6l1.5 1.5 2.6-3M15.9 10.5H20M15.9 17.5H20"/>';

export const todos = outline(`<rect x="4.6" y="4.6" width="18.8" height="18.8" rx="5"/>${TICKED_LINES}`, 28);
export const todosActive = solid(
  `<mask id="marks" maskUnits="userSpaceOnUse" x="0" y="0" width="28" height="28"><path fill="#fff" d="M0 0h28v28H0z"/><g fill="none" stroke="#000" stroke-width="1.87" stroke-linecap="round" stroke-linejoin="round">${TICKED_LINES}</g></mask><rect x="3.66" y="3.66" width="20.68" height="20.68" rx="5.94" mask="url(#marks)"/>`,
  28,
);

export const files = outline(
  '<path d="M3.75 8.75A3.25 3.25 0 0 1 7 5.5h3.9c.75 0 1.45.32 1.95.87l1.25 1.42c.5.55 1.2.86 1.95.86H21a3.25 3.25 0 0 1 3.25 3.25v6.9A3.25 3.25 0 0 1 21 22.05H7a3.25 3.25 0 0 1-3.25-3.25Z"/><path d="M3.75 13.3h20.5"/>',
  28,
);
export const filesActive = solid(
  '<path d="M2.8 8.75A4.2 4.2 0 0 1 7 4.55h3.9c1 0 1.98.43 2.66 1.19l1.25 1.42c.31.35.77.55 1.24.55H21a4.2 4.2 0 0 1 4.2 4.2v.4H2.8ZM2.8 14.3h22.4v4.5A4.2 4.2 0 0 1 21 23H7a4.2 4.2 0 0 1-4.2-4.2Z"/>',
  28,
);

export const chat = outline(
  '<path d="M4.7 18.2a10.25 10.25 0 1 1 4.6 4.75l-4.35 1.1a.75.75 0 0 1-.9-.92Z"/>',
  28,
  29,
);
