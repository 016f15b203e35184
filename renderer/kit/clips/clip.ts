/** What a copy puts on the clipboard: words that read well as plain text, and the same for editors that set text. */
export interface Clip {
  text: string;
  html: string;
}

/**
 * Call it while the click that asked for the copy is still being handled: the browser lets a page write only then.
 * The clip itself may come later.
 */
export async function writeClip(clip: Clip | Promise<Clip>): Promise<void> {
  const part = async (type: string, field: keyof Clip) => new Blob([(await clip)[field]], { type });
  const item = new ClipboardItem({
    'text/plain': part('text/plain', 'text'),
    'text/html': part('text/html', 'html'),
  });
  await navigator.clipboard.write([item]);
}
