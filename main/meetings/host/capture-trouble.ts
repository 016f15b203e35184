/** What went wrong with a recording, as short codes that hold nothing of what was said. */
import type { ReportedEvent } from '../helper/helper-protocol.ts';

const TROUBLE_EVENTS = [
  'healthChanged',
  'microphoneUnavailable',
  'microphoneRebuilt',
  'systemAudioUnavailable',
];
const TROUBLE_CODE = /^[\w:]{1,40}$/;

export function troubleCode(kind: string, detail = ''): string {
  return TROUBLE_CODE.test(detail) ? `${kind}:${detail}` : kind;
}

/** Empty for a recording without trouble. */
export function captureTrouble(events: readonly ReportedEvent[]): string {
  const troubles = events.filter(({ kind, detail }) => TROUBLE_EVENTS.includes(kind) && detail !== 'ok');
  return [...new Set(troubles.map(({ kind, detail }) => troubleCode(kind, detail)))].join(',');
}
