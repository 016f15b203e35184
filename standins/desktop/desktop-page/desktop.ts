/**
 * The desktop: a plain page with everything that the system shows outside the application's windows. Each kind of
 * thing draws its own section from what is there at the moment, and a press on the page reaches what drew it.
 */
import { escaped } from '../../markup.ts';
import { system } from '../computer/system.ts';
import { answerRequests, takeSockets } from '../pages/page-server.ts';
import { desktopPage } from './desktop-page.ts';

export interface Markup {
  markup: string;
}

type Inserted = string | number | Markup | Markup[] | undefined;

/** Text is escaped, markup goes in as it is. */
export function html(parts: TemplateStringsArray, ...values: Inserted[]): Markup {
  return { markup: String.raw({ raw: parts }, ...values.map(inserted)) };
}

function inserted(value: Inserted): string {
  if (typeof value !== 'object') return escaped(String(value ?? ''));
  return [value].flat().reduce((whole, { markup }) => whole + markup, '');
}

/** What the fields around a pressed button hold, by their names. */
export type Fields = Partial<Record<string, string>>;

/** Gives the attribute that makes an element do something when it is pressed. */
export type OnPress = (name: string, act: (fields: Fields) => void) => Markup;

type Draw = (onPress: OnPress) => Markup[];

/** What comes, waits for a person and goes again. */
const PASSING = ['Dialogs', 'Context menu', 'Preview', 'Notifications', 'Meeting pill'] as const;
/** In the order in which somebody who tries everything needs it. */
const CONSTANT = [
  'Microphone',
  'Dictation',
  'Another application',
  'Room',
  'Agent daemon',
  'Computer',
  'Plugged in',
  'Tray',
  'Application',
  'Opened outside',
  'Clipboard',
  'Kept awake',
  'Global shortcuts',
  'Application menu',
] as const;
type Section = (typeof PASSING | typeof CONSTANT)[number];

const sections = new Map<Section, Draw>();
const presses = new Map<string, (fields: Fields) => void>();

export function drawOnDesktop(title: Section, draw: Draw): void {
  sections.set(title, draw);
}

/** A press is named by what it is on and not by its place, so that a click on an older drawing finds its own. */
function drawSection(title: string, draw: Draw): string {
  const onPress: OnPress = (name, act) => {
    let key = `${title}: ${name}`;
    while (presses.has(key)) key += '+';
    presses.set(key, act);
    return html`data-press="${key}"`;
  };
  return inserted(draw(onPress));
}

const REDRAW_MS = 100;

takeSockets('look', (viewer) => {
  const shown = new Map<string, string>();

  function redraw(): void {
    presses.clear();
    const look = system.dark ? 'dark' : 'light';
    const drawn = [...sections].map(([title, draw]) => [title, drawSection(title, draw)] as const);
    const changed = drawn.filter(([title, section]) => shown.get(title) !== section);
    if (changed.length === 0 && shown.get('look') === look) return;
    for (const [title, section] of [...changed, ['look', look] as const]) shown.set(title, section);
    viewer.send(JSON.stringify({ look, changed }));
  }

  redraw();
  const redrawing = setInterval(redraw, REDRAW_MS).unref();
  viewer.on('close', () => clearInterval(redrawing));
  viewer.on('message', (message) => {
    const { press, fields }: { press: string; fields: Fields } = JSON.parse(String(message));
    presses.get(press)?.(fields);
    redraw();
  });
});

answerRequests('desktop', (_request, response) => {
  response.setHeader('content-type', 'text/html; charset=utf-8').end(desktopPage(CONSTANT, PASSING));
});
