/** Ways of writing into a field that a keyboard alone doesn't have. */
import type { Locator } from 'playwright-core';

/** A field's content as it is drawn: pills in brackets, no markers that are hidden, and its selection between bars. */
export function drawnIn(field: Locator): Promise<string> {
  return field.evaluate((own) => {
    const selection = getSelection()?.rangeCount ? getSelection()?.getRangeAt(0) : undefined;
    const ends = selection && [
      [selection.startContainer, selection.startOffset],
      [selection.endContainer, selection.endOffset],
    ];
    const bar = (node: Node, offset: number) =>
      ends?.some(([at, place]) => at === node && place === offset) ? '|' : '';
    const read = (node: Node): string => {
      if (node instanceof HTMLElement && node.hidden) return '';
      if (node instanceof HTMLElement && node.role === 'group') return `[${node.ariaLabel}]`;
      const pieces = node instanceof Text ? node.data.split('') : [...node.childNodes].map(read);
      const lineEnd = node instanceof HTMLElement && node.matches('[data-line]:not(:last-child)') ? '\n' : '';
      return pieces.map((piece, at) => bar(node, at) + piece).join('') + bar(node, pieces.length) + lineEnd;
    };
    return read(own);
  });
}

/** Through the browser's own clipboard, with all its kinds at once. */
export async function paste(field: Locator, kinds: Record<string, string>) {
  await field.page().context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await field.focus();
  await field.evaluate((_, given) => navigator.clipboard.write([new ClipboardItem(given)]), kinds);
  await field.page().keyboard.press('ControlOrMeta+v');
}

/** Like a screenshot, it is no file on this computer. */
export function pastePicture(target: Locator, name: string) {
  return target.evaluate(async (element, given) => {
    const canvas = new OffscreenCanvas(8, 8);
    canvas.getContext('2d')?.fillRect(0, 0, 8, 8);
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([await canvas.convertToBlob()], given, { type: 'image/png' }));
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, name);
}

/** From outside the window: text, or files by their paths. */
export async function dragOnto(target: Locator, { text, files }: { text?: string; files?: string[] }) {
  const inspector = await target.page().context().newCDPSession(target.page());
  const { x = 0, y = 0, width = 0, height = 0 } = (await target.boundingBox()) ?? {};
  const items = text === undefined ? [] : [{ mimeType: 'text/plain', data: text }];
  const drag = { x: x + width - 4, y: y + height / 2, data: { items, files, dragOperationsMask: 1 } };
  await inspector.send('Input.dispatchDragEvent', { type: 'dragEnter', ...drag });
  await inspector.send('Input.dispatchDragEvent', { type: 'dragOver', ...drag });
  return { drop: () => inspector.send('Input.dispatchDragEvent', { type: 'drop', ...drag }) };
}

/** As the system's own talks to the browser. */
export async function inputMethod(field: Locator) {
  const inspector = await field.page().context().newCDPSession(field.page());
  return {
    async compose(...steps: string[]) {
      for (const text of steps) {
        await inspector.send('Input.imeSetComposition', {
          text,
          selectionStart: text.length,
          selectionEnd: text.length,
        });
      }
    },
    /** The page hears of the key, and then of the word. */
    async confirmWithEnter(text: string) {
      const enter = { key: 'Enter', code: 'Enter' };
      await inspector.send('Input.dispatchKeyEvent', {
        type: 'rawKeyDown',
        windowsVirtualKeyCode: 229,
        ...enter,
      });
      await inspector.send('Input.insertText', { text });
      await inspector.send('Input.dispatchKeyEvent', { type: 'keyUp', windowsVirtualKeyCode: 13, ...enter });
    },
  };
}
