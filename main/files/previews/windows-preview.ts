/**
 * Previews and the share sheet on Windows. One preview is open at a time. Closes are counted, so that a request that
 * was overtaken by a later one while its file came down can tell, and shows nothing.
 */
import { dirname } from 'node:path';
import { createPreviewLine, type PreviewLineDeps } from './preview-line.ts';

const CAN_PREVIEW_TIMEOUT_MS = 3000;
const SHOW_TIMEOUT_MS = 20_000;
const CLOSE_TIMEOUT_MS = 3000;
const SHARE_START_TIMEOUT_MS = 20_000;
const SHARE_TIMEOUT_MS = 20_000;

const EXTENSION = /^\.[\p{L}\p{N}_-]{1,32}$/u;

export type ShowOutcome = 'shown' | 'cancelled' | 'no_handler' | 'failed';

export interface WindowsPreview {
  canPreview: (extension: string) => Promise<boolean>;
  /** `since` is what `close` answered when this preview was asked for. */
  show: (path: string, title: string, owner: string, since?: number) => Promise<ShowOutcome>;
  /** Answers the number of this close. */
  close: () => Promise<number>;
  cancelled: (since: number) => boolean;
  /** Closes the preview of a file in this directory, which Windows won't let go of while it is shown. */
  release: (directory: string) => Promise<void>;
  share: (path: string, owner: string) => Promise<boolean>;
}

export function createWindowsPreview(deps: PreviewLineDeps): WindowsPreview {
  const previewers = new Map<string, boolean>();
  const showsInFlight = new Set<Promise<unknown>>();
  let isOpen = false;
  let heldPath: string | undefined;
  let closes = 0;
  const line = createPreviewLine(deps, () => {
    isOpen = false;
    heldPath = undefined;
  });
  const cancelled = (since: number) => closes !== since;

  async function canPreview(given: string): Promise<boolean> {
    const extension = given.toLowerCase();
    if (!EXTENSION.test(extension)) return false;
    if (!previewers.has(extension)) {
      const patience = { limitMs: CAN_PREVIEW_TIMEOUT_MS, silenceKills: false };
      const reply = await line.ask({ type: 'canPreview', extension }, patience);
      if (reply) previewers.set(extension, reply.ok === true);
    }
    return previewers.get(extension) ?? false;
  }

  async function showNow(path: string, title: string, owner: string, since: number): Promise<ShowOutcome> {
    if (cancelled(since)) return 'cancelled';
    heldPath = path;
    const reply = await line.ask(
      { type: 'show', path, title, owner },
      { limitMs: SHOW_TIMEOUT_MS, silenceKills: true },
    );
    if (reply?.ok === true) isOpen = true;
    else heldPath = undefined;
    if (cancelled(since)) return 'cancelled';
    if (reply?.ok === true) return 'shown';
    return reply?.reason === 'no_handler' ? 'no_handler' : 'failed';
  }

  async function close(): Promise<number> {
    closes += 1;
    const count = closes;
    while (showsInFlight.size > 0) await Promise.all(showsInFlight);
    if (isOpen) await line.close(CLOSE_TIMEOUT_MS);
    return count;
  }

  return {
    canPreview,
    show(path, title, owner, since = closes) {
      const showing = showNow(path, title, owner, since).finally(() => showsInFlight.delete(showing));
      showsInFlight.add(showing);
      return showing;
    },
    close,
    cancelled,
    async release(directory) {
      if (heldPath !== undefined && dirname(heldPath) === directory) await close();
    },
    async share(path, owner) {
      const patience = {
        limitMs: SHARE_TIMEOUT_MS,
        startLimitMs: SHARE_START_TIMEOUT_MS,
        silenceKills: true,
      };
      return (await line.ask({ type: 'share', path, owner }, patience))?.ok === true;
    },
  };
}
