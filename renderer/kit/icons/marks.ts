/** Who writes or does something: the product and the agents. */
import { solid } from './drawing.ts';

/** The spoken O as a broad pen writes it. */
const RING =
  'M1.5 12a10.5 10.5 0 1 1 21 0a10.5 10.5 0 1 1-21 0ZM5.72 17.27A8.2 6.1-40 1 0 18.28 6.73A8.2 6.1-40 1 0 5.72 17.27Z';

export const norivaRing = solid(`<path fill-rule="evenodd" d="${RING}"/>`);
export const norivaGradient = solid(
  `<linearGradient id="gold" x1="3" y1="3" x2="21" y2="21" gradientUnits="userSpaceOnUse"><stop stop-color="#f7cf6b"/><stop offset=".5" stop-color="#d99a2b"/><stop offset="1" stop-color="#b87414"/></linearGradient><path fill="url(#gold)" fill-rule="evenodd" d="${RING}"/>`,
);

/** The same pen, a finer stroke, and a thought in the middle: it stands among line drawings. */
export const noriva = solid(
  '<path fill-rule="evenodd" d="M3 14a11 11 0 1 1 22 0 11 11 0 1 1-22 0ZM6.88 19.97A9.3 8.1-40 1 0 21.12 8.03A9.3 8.1-40 1 0 6.88 19.97Z"/><path d="M14 8.9c.75 3.3 1.8 4.35 5.1 5.1-3.3.75-4.35 1.8-5.1 5.1-.75-3.3-1.8-4.35-5.1-5.1 3.3-.75 4.35-1.8 5.1-5.1Z"/>',
  28,
);

export const claude = solid(
  '<path fill="#dd7558" fill-rule="evenodd" d="M12 2a10 10 0 1 1 0 20 10 10 0 0 1 0-20ZM16.18 7.36A6.25 6.25 0 1 0 16.18 16.64A1.15 1.15 0 0 0 14.64 14.94A3.95 3.95 0 1 1 14.64 9.06A1.15 1.15 0 0 0 16.18 7.36Z"/>',
);
export const codex = solid(
  '<path fill-rule="evenodd" d="M7.75 2.5h8.5a5.25 5.25 0 0 1 5.25 5.25v8.5a5.25 5.25 0 0 1-5.25 5.25h-8.5a5.25 5.25 0 0 1-5.25-5.25v-8.5A5.25 5.25 0 0 1 7.75 2.5ZM8.21 7.29A1 1 0 0 0 6.79 8.71L10.09 12 6.79 15.29A1 1 0 0 0 8.21 16.71L12.21 12.71A1 1 0 0 0 12.21 11.29ZM13 15a1 1 0 0 0 0 2h3.5a1 1 0 0 0 0-2Z"/>',
);
export const tovra = solid(
  '<path fill-rule="evenodd" d="M12 2a10 10 0 1 1 0 20 10 10 0 0 1 0-20ZM9.25 8.5a1.2 1.2 0 0 0-1.2 1.2v2.1a1.2 1.2 0 0 0 2.4 0V9.7a1.2 1.2 0 0 0-1.2-1.2ZM14.75 8.5a1.2 1.2 0 0 0-1.2 1.2v2.1a1.2 1.2 0 0 0 2.4 0V9.7a1.2 1.2 0 0 0-1.2-1.2Z"/>',
);
