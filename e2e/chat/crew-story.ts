/** A chat about a meeting in which agents and other threads have their say, so that it holds every kind of row. */
import { NORIVA_AUTHOR } from '../../main/conversation/events/session-event.ts';
import { createDiary, isoTime } from '../../standins/services/accounts/diary.ts';
import { addSession } from '../../standins/services/accounts/library.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import type { Services } from '../../standins/services/services.ts';
import { addLines } from '../tour/stops/rooms-story.ts';

export const CREW = 'After the harbour call';
export const AT_WORK = 'Mail to the harbours';

const CLAUDE = namedId('csv export');

export function addCrewChat({ accountOf }: Services): void {
  const owner = mikaHerself();
  const records = accountOf(owner.id);
  if (records.sessions.some(({ title }) => title === CREW)) return;
  // A pull brings only what lies between the last one and the account's newest change.
  const diary = createDiary(Math.max(Date.now(), Date.parse(records.changedAt) + 1));
  records.changedAt = isoTime(diary.now);
  const library = { owner, records, contents: new Map(), diary };
  const ago = (minutes: number) => isoTime(diary.minutesAgo(minutes));
  const named = (title: string) => ({ name: title, title, startedAt: diary.minutesAgo(40) });

  const meeting = addSession(library, named('Harbour call'), diary.now, {
    sessionType: 'recording',
    state: { live: { endedAt: ago(18) } },
  });
  const atWork = addSession(library, named(AT_WORK), diary.now, {
    sessionType: 'chat',
    state: { turn: { taskId: namedId('mail the harbours'), status: 'running', startedAt: ago(2) } },
  });
  const source = namedId(CREW);
  const [question, errand] = [namedId('which separator', 7), namedId('tell claude', 7)];
  const sent = (authorKind: string, messageId: string, sessionId: string) => ({
    agentTurn: { authorKind, source, messageId, to: [{ sessionId }] },
  });

  const asks = { messageId: question, conversationId: CLAUDE, kind: 'message', needsReply: true };
  const answers = {
    authorKind: 'thread',
    author: { sessionId: CLAUDE, provider: 'claude' },
    messageId: namedId('it has the column', 7),
    to: [{ sessionId: source }],
  };
  addLines(library, CREW, [
    [20, 'user', `What do they want from us? @[session:${meeting.id}]`],
    [19, NORIVA_AUTHOR, 'An export of the bookings, with the winter price in it.'],
    [16, 'user', 'Commas or semicolons?', { agentMessage: asks }],
    [15, NORIVA_AUTHOR, 'Semicolons.', { replyTo: { messageId: question, author: 'claude' } }],
    [
      9,
      'user',
      'Add the winter price as the last column.',
      { ...sent('noriva', errand, CLAUDE), readBy: { [CLAUDE]: ago(8) } },
    ],
    [
      6,
      'user',
      'The column is there, on staging.',
      { agentTurn: answers, replyTo: { messageId: errand, author: 'noriva' } },
    ],
    [
      3,
      'user',
      'Tell the harbours that it comes on Tuesday.',
      {
        ...sent('user', namedId('tell the harbours', 7), atWork.id),
        chain: { cause: namedId('talk of the column'), state: 'stopped' },
      },
    ],
  ]);
}
