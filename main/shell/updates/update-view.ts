/** What the update window says at each point of an update. */
import { t } from '../../../catalogs/app-language.ts';
import type { UpdateStatus } from './update-status.ts';

export type UpdateView =
  | { kind: 'checking' }
  | { kind: 'up-to-date'; version: string }
  | { kind: 'downloading'; version: string; percent?: number }
  /** Busy is the first thing that a restart would interrupt. */
  | { kind: 'ready'; version: string; busy?: string }
  | { kind: 'error'; message: string };

export type UpdateAction = 'ok' | 'later' | 'retry' | 'restart' | 'quit';

export interface UpdateScreen {
  title: string;
  detail: string;
  /** A percentage, or null for a bar that only says that something goes on. */
  progress?: number | null;
  /** The first is the one that most people want. */
  buttons: { label: string; action: UpdateAction }[];
}

export function viewOf({ status, version = '', percent, reason }: UpdateStatus, busy?: string): UpdateView {
  if (status === 'downloading') return { kind: 'downloading', version, percent };
  if (status === 'ready') return { kind: 'ready', version, busy };
  if (status === 'blocked' && reason) return { kind: 'error', message: reason };
  return { kind: 'checking' };
}

export function describeUpdate(view: UpdateView): UpdateScreen {
  switch (view.kind) {
    case 'checking':
      return { title: t('updates.checking'), detail: '', progress: null, buttons: [] };
    case 'up-to-date':
      return {
        title: t('updates.up-to-date'),
        detail: t('updates.latest', { version: view.version }),
        buttons: [{ label: t('updates.ok'), action: 'ok' }],
      };
    case 'downloading':
      return {
        title: t('updates.available', { version: view.version }),
        detail: t('updates.downloading'),
        progress: view.percent ?? null,
        buttons: [],
      };
    case 'ready':
      return {
        title: t('updates.ready', { version: view.version }),
        // The text goes on after a full stop of its own.
        detail: view.busy
          ? t('updates.busy', { busy: view.busy.replace(/[.。]$/, '') })
          : t('updates.restart-to-finish'),
        buttons: [
          { label: t(view.busy ? 'updates.restart-when-done' : 'updates.restart'), action: 'restart' },
          { label: t('updates.quit-to-update'), action: 'quit' },
          { label: t('updates.later'), action: 'later' },
        ],
      };
    case 'error':
      return {
        title: t('updates.check-failed'),
        detail: view.message,
        buttons: [
          { label: t('updates.try-again'), action: 'retry' },
          { label: t('updates.cancel'), action: 'ok' },
        ],
      };
  }
}
