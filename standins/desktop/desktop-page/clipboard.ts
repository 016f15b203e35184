/*
 * Keeps what was last written in three forms: the items themselves, their plain text and their
 * picture as a data URL. Every change goes through `write`, which `writeText` and `clear` call
 * too, so the three are replaced together. Reading and the desktop's section only look at what is
 * kept.
 */
import { drawOnDesktop, html } from './desktop.ts';

type Content = string | Blob;

/** One thing on the clipboard, in every form that it comes in. */
export class ClipboardItem {
  readonly types: string[];
  readonly #forms: Record<string, Content | Promise<Content>>;

  constructor(forms: Record<string, Content | Promise<Content>>) {
    this.#forms = forms;
    this.types = Object.keys(forms);
  }

  async getType(type: string): Promise<Blob> {
    // A form may still be a promise, so it is awaited here, when somebody asks for it, and not in
    // the constructor.
    const form = await this.#forms[type];
    if (form === undefined) throw new Error(`The clipboard has nothing of type ${type}.`);
    return form instanceof Blob ? form : new Blob([form], { type });
  }
}

let kept: ClipboardItem[] = [];
let text = '';
let picture = '';

async function textOf(items: ClipboardItem[]): Promise<string> {
  const item = items.find(({ types }) => types.includes('text/plain'));
  return item ? (await item.getType('text/plain')).text() : '';
}

async function pictureOf(items: ClipboardItem[]): Promise<string> {
  const png = await items.find(({ types }) => types.includes('image/png'))?.getType('image/png');
  return png ? `data:image/png;base64,${Buffer.from(await png.arrayBuffer()).toString('base64')}` : '';
}

export const clipboard = {
  async write(items: ClipboardItem[]) {
    // The items count at once, while the text and picture follow after their forms have resolved.
    // Until then `has` already tells of the new items and `readText` still gives the old text.
    kept = items;
    text = await textOf(items);
    picture = await pictureOf(items);
  },
  writeText: (written: string) => clipboard.write([new ClipboardItem({ 'text/plain': written })]),
  read: async () => kept,
  readText: async () => text,
  has: async (type: string) => kept.some(({ types }) => types.includes(type)),
  clear: () => void clipboard.write([]),
} satisfies Partial<Record<keyof Electron.Clipboard, unknown>>;

drawOnDesktop('Clipboard', () => [
  ...kept.map(({ types }) => html`<div>${text || types.join(', ')}</div>`),
  ...(picture
    ? [
        html`<img alt="Copied picture" src="${picture}" style="width: auto; height: auto; max-width: 100%; max-height: 120px">`,
      ]
    : []),
]);
