/** Chats with cards of proposals, told into an account: stored in to-dos, carried by the card alone, or under way. */
import type { StoredRecord } from '../../main/base/values/stored-values.ts';
import { NORIVA_AUTHOR } from '../../main/conversation/events/session-event.ts';
import { createDiary, isoTime } from '../../standins/services/accounts/diary.ts';
import { addSession, eventAt, type Library } from '../../standins/services/accounts/library.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import type { StoredTodo } from '../../standins/services/back-end/library/todos.ts';
import { words } from '../../standins/services/back-end/sessions/events.ts';
import type { Services } from '../../standins/services/services.ts';

/**
 * One row of a card. With inline the proposal stays in the card and no to-do is added, even if run
 * is given as well, because rowOf returns before it looks at run.
 */
export interface Offer {
  title: string;
  task: string;
  /** What differs from a plain proposal for the product AI. */
  proposal?: StoredRecord;
  /** No to-do holds it yet. */
  inline?: true;
  /** It was started, and its to-do stands so. */
  run?: Partial<StoredTodo>;
}

/**
 * Shared by the groups of all cards and by the source of each proposal, so they point to the same
 * session.
 */
const MEETING = { session_id: namedId('weekly planning'), title: 'Weekly planning' };

/**
 * The same title gives the same id, so a test can find the to-do without having been handed its
 * id. Two offers with one title would share it.
 */
export const todoIdOf = (title: string) => namedId(`to-do for ${title}`, 7);

/** A card for each list of offers. */
export function addFollowUps({ accountOf }: Services, title: string, cards: Offer[][]): void {
  const owner = mikaHerself();
  const records = accountOf(owner.id);
  // A second call with the same title adds nothing, even if its cards differ.
  if (records.sessions.some((session) => session.title === title)) return;
  // A pull brings only what lies between the last one and the account's newest change.
  const diary = createDiary(Math.max(Date.now(), Date.parse(records.changedAt) + 1));
  // Moves forward even when the last change lies ahead of the clock, since the diary starts at
  // least a millisecond after it.
  records.changedAt = isoTime(diary.now);
  const library = { owner, records, contents: new Map(), diary };
  const story = { name: title, title, startedAt: diary.minutesAgo(30) };
  const { id } = addSession(library, story, diary.now, { sessionType: 'chat' });
  const question = eventAt(`${title} question`, story.startedAt, {
    author: owner.id,
    content: words('What can you take on from the planning?'),
  });
  const answers = cards.map((offers, place) => {
    // The question is 30 minutes old, the first card 25, the second 24 and so on, which keeps them
    // in order. The 26th would stand at the present, and later ones in the future.
    const at = diary.minutesAgo(25 - place);
    const group = { ...MEETING, started_at: isoTime(at), rows: offers.map((offer) => rowOf(library, offer)) };
    const card = {
      version: 1,
      kind: 'proposal',
      point: 'needs_you',
      title,
      runSessionId: id,
      at: isoTime(at),
    };
    return eventAt(`${title} ${place}`, at, {
      author: NORIVA_AUTHOR,
      content: words(title, 'model'),
      customMetadata: { workCard: { ...card, proposal: { v: 1, groups: [group] } } },
    });
  });
  records.events[id] = [question, ...answers];
}

/**
 * Builds the card's row and, unless the offer is inline, also adds the to-do that the row points
 * to by item_id.
 */
function rowOf({ records, diary }: Library, offer: Offer) {
  const { title, inline, run } = offer;
  const now = isoTime(diary.now);
  const proposal = proposalFor(offer, now);
  const row = { proposal_id: proposal.id, item_id: todoIdOf(title) };
  if (inline) return { ...row, inline: proposal };
  const proposal_run = run && { proposal_id: proposal.id, rev: 0, status: 'accepted' };
  // The run is spread over the defaults and so can change the state or the times, but metadata
  // comes after it and can't be replaced that way.
  records.todos.push({
    id: row.item_id,
    type: 'todo',
    title,
    state: 'open',
    payload: {},
    sortOrder: 0,
    createdAt: now,
    updatedAt: now,
    ...run,
    metadata: { proposal, proposal_run },
  });
  return row;
}

/**
 * The offer's own proposal is spread last and wins field by field, not deeply: a brief given there
 * replaces the whole brief, the task included. rowOf reads the id from the result, so a changed id
 * reaches the row and the run too.
 */
function proposalFor({ title, task, proposal }: Offer, created_at: string) {
  const said = { event_id: namedId(`said of ${title}`), speaker: 'Tomás Rivera', at_ms: 47_000 };
  return {
    v: 1,
    id: namedId(`proposal for ${title}`, 7),
    run_id: namedId('follow-ups', 7),
    source: { kind: 'todo', sessions: [{ session_id: MEETING.session_id, anchor_at_ms: 5000 }] },
    owner: { doer: 'you', clues: ['you_took_it'], why: 'You said that you would.' },
    by: 'noriva',
    mode: 'do',
    title,
    basis: 'recommendation',
    brief: {
      task,
      facts: [{ id: 'f1', text: 'The release has the CSV export, not the new calendar.', ...said }],
      done_when: [
        { id: 'd1', text: 'A page that a harbour master understands.' },
        { id: 'd2', text: 'The same in Japanese for Setouchi.' },
      ],
      needs_ok: [{ id: 'n1', text: 'Before it is sent to any harbour.' }],
      limits: [{ id: 'l1', text: 'Nothing about the waiting list.' }],
    },
    rev: 0,
    created_at,
    ...proposal,
  };
}
