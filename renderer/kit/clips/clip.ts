import { deferred } from '../../../main/base/deferred.ts';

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

export interface LateText {
  write: (text: string) => Promise<void>;
  /** Nothing comes any more. The clipboard keeps what it has. */
  drop: () => void;
}

/** For a text that the back end is still asked for: by then, the person may wait in the application to paste it in. */
export function lateText(): LateText {
  const text = deferred<string>();
  const part = text.promise.then((words) => new Blob([words], { type: 'text/plain' }));
  const writing = navigator.clipboard.write([new ClipboardItem({ 'text/plain': part })]);
  for (const unheard of [part, writing]) unheard.catch(() => {});
  return {
    write(words) {
      text.resolve(words);
      return writing;
    },
    drop: () => text.reject(new Error('There is no text.')),
  };
}
