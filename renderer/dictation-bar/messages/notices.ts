/** What the bar says when a dictation didn't end as it should, and what can be done about it. */
import type { BarRequests } from '../../../main/dictation/bar/bar-bridge.ts';
import type { DictationNotice, DictationState } from '../../../main/dictation/dictation-state.ts';
import type { SteadyState } from '../bridge-state.ts';
import type { SetupState } from '../setup/setup.ts';

export const ACTION_LABEL = {
  copy: 'dictation-bar.action.copy',
  history: 'dictation-bar.action.history',
  microphone: 'dictation-bar.action.microphone',
  retry: 'dictation-bar.action.retry',
  allowMicrophone: 'dictation-bar.action.allow',
  allowAccessibility: 'dictation-bar.action.allow',
} as const;

type NoticeAction = keyof typeof ACTION_LABEL;

export const NOTICES = {
  ringInterrupted: { title: 'ring-interrupted', showsText: false, actions: ['history'] },
  // Nothing was being said into it: there is nothing to look for in the history.
  ringDisconnected: { title: 'ring-manual', showsText: false, actions: [] },
  ringReconnected: { title: 'ring-reconnected', showsText: false, actions: [] },
  ringManual: { title: 'ring-manual', showsText: false, actions: [] },
  noTextField: { title: 'no-text-field', showsText: true, actions: ['copy', 'history'] },
  pasteFailed: { title: 'paste-failed', showsText: true, actions: ['copy', 'history'] },
  password: { title: 'password', showsText: false, actions: ['copy'] },
  accessibility: { title: 'accessibility', showsText: true, actions: ['allowAccessibility'] },
  noAudio: { title: 'no-audio', showsText: false, actions: ['microphone'] },
  offline: { title: 'offline', showsText: false, actions: ['history'] },
  incomplete: { title: 'incomplete', showsText: false, actions: ['history'] },
  failed: { title: 'failed', showsText: false, actions: ['retry'] },
  micPermission: { title: 'mic-permission', showsText: false, actions: ['allowMicrophone'] },
} as const satisfies Record<DictationNotice, { title: string; showsText: boolean; actions: NoticeAction[] }>;

/** Without a row in the history there is nothing to copy or to try again. */
export function actionsOf({ kind, historyId }: NonNullable<DictationState['notice']>): NoticeAction[] {
  return NOTICES[kind].actions.filter((action) => historyId || (action !== 'copy' && action !== 'retry'));
}

/** A notice outlasts its dictation, and waits while a setup or the offer to undo the next one has its place. */
export function shownNotice({ notice, phase }: SteadyState, setup: Pick<SetupState, 'open'>) {
  return setup.open || phase === 'cancelled' ? undefined : notice;
}

export async function act(
  bridge: BarRequests,
  action: NoticeAction,
  historyId: string | undefined,
): Promise<unknown> {
  switch (action) {
    case 'copy':
    case 'retry':
      return historyId && bridge[action](historyId);
    case 'history':
      return bridge.open('history');
    case 'microphone':
      return bridge.menu('microphone');
    case 'allowMicrophone':
      return bridge.allow('microphone');
    case 'allowAccessibility':
      return bridge.allow('accessibility');
  }
}

export function firstLine(text: string): string {
  return text.trim().split(/\r?\n/, 1)[0] ?? '';
}
