/**
 * Files by their kind: a page with a folded corner and the kind's sign on it. They hold no ids, since drawn
 * text carries their markup as it is.
 */

/** @__NO_SIDE_EFFECTS__ */
function page(colour: string, sign: string): string {
  return `<svg viewBox="0 0 40 40" fill="none" aria-hidden="true"><path class="fk-page" d="M11.5 3.5h12.25L32.5 12.25V33a3.5 3.5 0 0 1-3.5 3.5H11A3.5 3.5 0 0 1 7.5 33V7A3.5 3.5 0 0 1 11 3.5Z"/><path class="fk-fold" d="M23.75 3.5v5.25a3.5 3.5 0 0 0 3.5 3.5h5.25Z"/><g fill="${colour}" stroke="${colour}" stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round">${sign}</g></svg>`;
}

const line = (d: string) => `<path fill="none" d="${d}"/>`;

export const fileDefault = page(
  '#85858f',
  '<circle cx="14" cy="25" r=".6"/><circle cx="20" cy="25" r=".6"/><circle cx="26" cy="25" r=".6"/>',
);
export const fileDocument = page('#3b78e0', line('M13.5 19h13M13.5 24.25h13M13.5 29.5h7'));
export const fileImage = page(
  '#8b5cf0',
  '<path d="m12.5 30 4.6-6.2a1 1 0 0 1 1.6 0l2.4 3.1 1.3-1.6a1 1 0 0 1 1.6.05L27.5 30Z"/><circle cx="24.5" cy="19" r="1.4"/>',
);
export const fileVideo = page('#d8478f', '<path d="M16 19.25v10l9.25-5Z"/>');
export const fileAudio = page('#b57908', line('M13.5 23v3M17.75 19.5v10M22 21.5v6M26.25 23v3'));
export const filePdf = page(
  '#d8433c',
  line(
    'M12.25 29v-8.5h1.3a2.4 2.4 0 0 1 0 4.8h-1.3M18.1 20.5V29h.8a2.9 2.9 0 0 0 2.9-2.9v-2.7a2.9 2.9 0 0 0-2.9-2.9ZM25.6 29v-8.5h2.4M25.6 24.75h2',
  ),
);
export const fileSpreadsheet = page('#26935a', line('M13.5 18.5h13v11.5h-13ZM13.5 24.25h13M19 18.5V30'));
export const fileCode = page('#1490a6', line('m16.25 20-4.25 4.25 4.25 4.25M23.75 20 28 24.25l-4.25 4.25'));
export const filePresentation = page('#dd6420', line('M12.5 18.5h15M14 18.5v8h12v-8M20 26.5V31'));
export const fileFolder = page('#4b94e6', '<path d="M13 20h4l1.75 1.75H27V29.5H13Z"/>');
