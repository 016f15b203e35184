/** Chats whose replies bring cards along. */
import type { StoredRecord } from '../../main/base/values/stored-values.ts';
import { addChat, type Exchange } from '../../standins/services/accounts/chats.ts';
import { createDiary } from '../../standins/services/accounts/diary.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import type { Services } from '../../standins/services/services.ts';

export function addChatOf({ accountOf }: Services, title: string, exchanges: Exchange[]): void {
  const owner = mikaHerself();
  const diary = createDiary(Date.now());
  const records = accountOf(owner.id);
  addChat(
    { owner, records, contents: new Map(), diary },
    {
      name: title,
      title,
      startedAt: diary.minutesAgo(20),
      exchanges: exchanges.map((exchange, after) => ({ after, ...exchange })),
    },
  );
  // An application that runs already reads only what has changed since it last looked.
  records.changedAt = new Date(Math.max(diary.now, Date.parse(records.changedAt) + 1)).toISOString();
  Object.assign(records.sessions.at(-1) ?? {}, { updateTime: records.changedAt });
}

/** The facts of a reply that asks for a decision. */
export function asking(ask: StoredRecord, status = 'pending'): StoredRecord {
  return { requestedAuthorizations: [{ type: 'ask', functionCallId: 'call', status, ask }] };
}

export const INVITATION = {
  slug: 'GOOGLECALENDAR_CREATE_EVENT',
  toolkit: 'googlecalendar',
  toolkitName: 'Google Calendar',
  account: 'mika@aoyama.example',
  verb: 'schedule',
  template: 'calendar',
  title: { 'en-US': 'Create an event', 'ja-JP': '予定を作成' },
  slots: {
    title: { kind: 'text', text: 'Winter storage with Fjordhamn', editRef: 'summary' },
    start: { kind: 'text', text: 'Thursday, 10:00 to 10:45' },
    attendees: {
      kind: 'people',
      people: [
        { name: 'Ingrid Solheim', address: 'ingrid@fjordhamn.example' },
        { name: 'Jonas Weber', address: 'jonas@weber.example' },
      ],
    },
  },
  attributes: [],
  details: [{ param: 'calendar_id', value: 'primary' }],
  warnings: [],
};

export function approving(prompt: string, action: StoredRecord, intent?: string): StoredRecord {
  return asking({ prompt, options: ['Approve'], proposal: { version: 1, intent, actions: [action] } });
}
