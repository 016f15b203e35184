/** In the place of NorivaPreview.exe: its window is a card on the desktop, and it knows a few common types. */
import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import { createInterface } from 'node:readline';
import { linkToComputer } from '../computer-link.ts';
import type { PreviewNews, PreviewPress } from './preview-link.ts';

/**
 * Lower case and with the dot. show lowers the path's extension before it looks here, while
 * canPreview compares the extension as it was sent.
 */
const HANDLED = ['.pdf', '.png', '.jpg', '.jpeg', '.txt', '.docx', '.xlsx', '.pptx'];

const computer = linkToComputer<PreviewPress, PreviewNews>('preview', close);
const tell = (message: object) => console.log(JSON.stringify(message));

/**
 * Serves both ways of closing, the person's press on the computer and the close command on
 * standard input, and tells both sides in either case.
 */
function close(): void {
  computer.tell({ kind: 'closed' });
  tell({ type: 'closed' });
}

function show(path: string, title: string): object {
  if (!HANDLED.includes(extname(path).toLowerCase())) return { ok: false, reason: 'no_handler' };
  computer.tell({ kind: 'shown', title });
  return { ok: true };
}

createInterface({ input: process.stdin })
  .on('line', (line) => {
    // Close and canPreview are settled before path and owner are checked. Show and the remaining
    // types need a file that exists and an owner written in digits alone.
    const { type, requestId, extension, path, title, owner } = JSON.parse(line);
    if (type === 'close') close();
    else if (type === 'canPreview') tell({ requestId, ok: HANDLED.includes(extension) });
    else if (!existsSync(path) || !/^\d+$/.test(owner)) tell({ requestId, ok: false });
    else if (type === 'show') tell({ requestId, ...show(path, title) });
    else {
      computer.tell({ kind: 'shared', path });
      tell({ requestId, ok: true });
    }
  })
  .on('close', () => process.exit());
// Told last, when the reader of commands is already in place.
tell({ type: 'ready' });
