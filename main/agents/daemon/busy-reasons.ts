import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import { providerName } from '../../conversation/threads/agent-providers.ts';
import type { DictationState } from '../../dictation/dictation-state.ts';
import type { CoreStatus } from './core-status.ts';

export type WorkUnderWay = Pick<CoreStatus, 'meeting' | 'conversations' | 'turnsRunning' | 'unsent'>;

const DICTATING: DictationState['phase'][] = ['listening', 'finishing', 'pasting'];

/** A turn on another of the account's computers goes on whatever becomes of this application. */
export function workOn(deviceId: string | undefined, work: WorkUnderWay): WorkUnderWay {
  return { ...work, conversations: work.conversations.filter((row) => row.deviceId === deviceId) };
}

/** One text for each piece of work that a quit or a restart would interrupt. None when nothing would be. */
export function busyReasons(
  { meeting, conversations, turnsRunning, unsent }: WorkUnderWay,
  { onThis }: Pick<DeviceWording, 'onThis'>,
  dictation?: DictationState['phase'],
): string[] {
  const reasons: string[] = [];
  if (dictation && DICTATING.includes(dictation)) reasons.push(t('busy.dictation'));
  if (meeting.active) reasons.push(t('busy.meeting', { app: meeting.active.appName }));
  for (const { provider, title, running, stopUnconfirmed } of conversations) {
    const about = { agent: providerName(provider), title };
    if (running) reasons.push(t('busy.working', about));
    else if (stopUnconfirmed) reasons.push(t('busy.unconfirmed', about));
  }
  if (turnsRunning > 0 && !conversations.some(({ running }) => running))
    reasons.push(onThis(t('busy.agent')));
  if (unsent.audio > 0) reasons.push(t('busy.audio'));
  if (unsent.events > 0) reasons.push(t('busy.events'));
  return reasons;
}
