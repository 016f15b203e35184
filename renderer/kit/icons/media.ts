/** Sound, playback and notes. */
import { outline, solid } from './drawing.ts';

const DISC = 'M17 1.5a15.5 15.5 0 1 1 0 31 15.5 15.5 0 0 1 0-31Z';

export const play = solid(
  `<path fill-rule="evenodd" d="${DISC}M13.5 11.6v10.8c0 .95 1.05 1.5 1.85 1l8.3-5.4a1.2 1.2 0 0 0 0-2l-8.3-5.4c-.8-.5-1.85.05-1.85 1Z"/>`,
  34,
);
export const pause = solid(
  `<path fill-rule="evenodd" d="${DISC}M12.9 10.75c-.65 0-1.15.5-1.15 1.15v10.2c0 .65.5 1.15 1.15 1.15h1.2c.65 0 1.15-.5 1.15-1.15V11.9c0-.65-.5-1.15-1.15-1.15ZM19.9 10.75c-.65 0-1.15.5-1.15 1.15v10.2c0 .65.5 1.15 1.15 1.15h1.2c.65 0 1.15-.5 1.15-1.15V11.9c0-.65-.5-1.15-1.15-1.15Z"/>`,
  34,
);
export const playSolid = solid(
  '<path d="M6 4.55v10.9c0 1.2 1.3 1.9 2.3 1.25l8.35-5.45a1.5 1.5 0 0 0 0-2.5L8.3 3.3C7.3 2.65 6 3.35 6 4.55Z"/>',
  20,
);
export const pauseSolid = solid(
  '<rect x="4.75" y="3.5" width="4" height="13" rx="1.25"/><rect x="11.25" y="3.5" width="4" height="13" rx="1.25"/>',
  20,
);
export const stopSolid = solid('<rect x="4.25" y="4.25" width="11.5" height="11.5" rx="2.5"/>', 20);

const FIFTEEN =
  '<path stroke-width="1.15" d="m6.3 9.3 1.4-.95v5.1M12.9 8.4h-2.5l-.25 2.3c.35-.25.8-.35 1.2-.35a1.55 1.55 0 0 1 0 3.1c-.6 0-1.15-.25-1.45-.7"/>';
const AROUND = 'M5.1 4.6A7.65 7.65 0 1 1 1.85 10.9M5.25 1.5v3.25H8.5';

export const back15 = outline(`<path d="${AROUND}"/>${FIFTEEN}`, 19, 20);
export const forward15 = outline(`<path transform="matrix(-1 0 0 1 19 0)" d="${AROUND}"/>${FIFTEEN}`, 19, 20);

export const mic = outline(
  '<rect x="8.6" y="2.75" width="6.8" height="12" rx="3.4"/><path d="M5.25 11.5a6.75 6.75 0 0 0 13.5 0M12 18.25v3"/>',
);
export const audioLines = outline(
  '<path d="M3.5 10.25v3.5M7.75 6.5v11M12 3.5v17M16.25 8v8M20.5 10.25v3.5"/>',
);
export const notes = outline(
  '<path d="M6.55 2.75h8.9a2.7 2.7 0 0 1 2.7 2.7v7.8l-6 6h-5.6a2.7 2.7 0 0 1-2.7-2.7V5.45a2.7 2.7 0 0 1 2.7-2.7ZM18.15 13.25h-3.6a2.4 2.4 0 0 0-2.4 2.4v3.6M7.5 7.15h7M7.5 10.8h4"/>',
  22,
);
