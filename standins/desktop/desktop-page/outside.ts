import { drawOnDesktop, html } from './desktop.ts';

const places: string[] = [];

/** Notes an address or a file that the application has handed to the rest of the system. */
export function noteOutside(place: string): void {
  places.push(place);
}

drawOnDesktop('Opened outside', () =>
  places.map((place) => html`<div><a href="${place}">${place}</a></div>`),
);
