import { drawOnDesktop, html } from './desktop.ts';

const places: { place: string; how: string }[] = [];

/** Notes an address or a file that the application has handed to the rest of the system. */
export function noteOutside(place: string): void {
  places.push({ place, how: '' });
}

/** Such a file is only pointed at: nothing opens or runs it. */
export function noteRevealed(place: string): void {
  places.push({ place, how: 'In the file manager: ' });
}

/** Each opens in a tab of its own, or the desktop would be gone. */
drawOnDesktop('Opened outside', () =>
  places.map(({ place, how }) => html`<div>${how}<a href="${place}" target="_blank">${place}</a></div>`),
);
