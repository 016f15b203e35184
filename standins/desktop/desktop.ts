/**
 * The desktop: a plain page with everything that the system shows outside the application's windows. Each kind of
 * thing draws its own section from what is there at the moment, and a press on the page reaches what drew it.
 */
import { desktopPage } from './desktop-page.ts';
import { answerRequests, takeSockets } from './page-server.ts';

export interface Markup {
  markup: string;
}

type Inserted = string | number | Markup | Markup[] | undefined;

/** Text is escaped, markup goes in as it is. */
export function html(parts: TemplateStringsArray, ...values: Inserted[]): Markup {
  return { markup: String.raw({ raw: parts }, ...values.map(inserted)) };
}

function inserted(value: Inserted): string {
  if (value === undefined) return '';
  if (typeof value === 'object')
    return [value]
      .flat()
      .map(({ markup }) => markup)
      .join('');
  return String(value).replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);
}

/** What the fields around a pressed button hold, by their names. */
export type Fields = Partial<Record<string, string>>;

/** Gives the attribute that makes an element do something when it is pressed. */
export type OnPress = (name: string, act: (fields: Fields) => void) => Markup;

type Draw = (onPress: OnPress) => Markup[];

/** In the order of the page: first what waits for a person, last what is always there. */
const SECTIONS = [
  'Dialogs',
  'Context menu',
  'Notifications',
  'Tray',
  'Application',
  'Opened outside',
  'Clipboard',
  'Kept awake',
  'Global shortcuts',
  'Computer',
  'Application menu',
] as const;
type Section = (typeof SECTIONS)[number];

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
    const changed = [...sections].flatMap(([title, draw]) => {
      const section = drawSection(title, draw);
      if (shown.get(title) === section) return [];
      shown.set(title, section);
      return [[title, section]];
    });
    if (changed.length) viewer.send(JSON.stringify(changed));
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
  response.setHeader('content-type', 'text/html; charset=utf-8').end(desktopPage(SECTIONS));
});
