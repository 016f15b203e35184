/** What Mika talks about with the product AI. */
import { addChat } from '../chats.ts';
import { isoTime } from '../diary.ts';
import { type Library, personNamed } from '../library.ts';
import { namedId } from '../named-id.ts';
import { handOffToClaude, mailToApprove, PLACES_FOR_LUNCH } from './reply-facts.ts';

export function addChats(library: Library): void {
  const { workday, minutesAgo, day } = library.diary;

  // The third and fourth exchanges lie days after the first: 2 × 24 × 60 + 75 is 2,955 minutes, or
  // two days and 75 minutes. Counted from 09:02 that gives 10:17, one minute before the thread
  // that Claude gets starts at 10:18. Whoever moves one of these times has to move the other, or
  // the work begins before it was asked for.
  addChat(library, {
    name: 'main chat',
    title: 'Noriva AI Chat',
    startedAt: workday(3, '09:02'),
    isUnread: true,
    exchanges: [
      {
        you: 'Where can six of us have lunch today? Not too far, and Elin eats no fish.',
        steps: [
          {
            tool: 'search_places',
            args: { query: 'lunch for six, good without fish' },
            result: { status: 'ok', count: 3 },
          },
        ],
        reply:
          'Three that are open now and take six without a reservation. **Trattoria Mole** has the most without fish, and a long table outside.',
        facts: { places: [PLACES_FOR_LUNCH] },
      },
      {
        after: 8,
        you: 'Great. And please remember that Elin eats no fish.',
        steps: [
          {
            tool: 'memory_save',
            args: { target: 'profile', content: '- Elin eats no fish' },
            result: { status: 'ok', target: 'profile' },
          },
        ],
        reply: 'I’ll remember it.',
      },
      {
        after: 2 * 24 * 60 + 75,
        you: 'Claude should look at the slow test run. Nine minutes is too long.',
        steps: [
          {
            tool: 'delegate_to_agent',
            args: { agent: 'Claude', task: 'Find out why the tests take nine minutes' },
            result: { status: 'ok' },
          },
        ],
        reply:
          'Claude is on it, in the folder **halyard** on your MacBook. I’ll tell you when there is something to see.',
        facts: { actionReceipts: [handOffToClaude(namedId('slow tests'))] },
      },
      {
        after: 2 * 24 * 60 + 190,
        you: 'Write to Ingrid at Fjordhamn that the proposal comes this week.',
        steps: [
          {
            tool: 'memory_search',
            args: { query: 'Ingrid Fjordhamn winter prices', sources: ['conversations'] },
            result: { status: 'ok', results: 2 },
          },
        ],
        reply: `Here is a short one. It leaves the price out, since you wanted to tell her yourself. @[session:${namedId('fjordhamn')}]`,
        facts: { requestedAuthorizations: [mailToApprove()] },
      },
    ],
  });

  // The state names the recording that the questions are about, by the same name under which its
  // session is stored.
  addChat(library, {
    name: 'about marguerite',
    title: 'What Marguerite said about the queue',
    startedAt: workday(1, '14:10'),
    state: { askSessionIds: [namedId('marguerite')] },
    exchanges: [
      {
        you: 'Did Marguerite want people to see their place in the queue?',
        reply:
          'Yes. She says that half of her calls are people who ask whether they are still on the list, and that they would stop if they could see it.\n\nShe has one condition: the tool may suggest who gets a berth, but **she** wants to say yes herself, at least in the beginning.',
        facts: { replyBasis: 'notes' },
      },
      {
        after: 3,
        you: 'And how long does she wait for an answer?',
        reply:
          'Two hours for a weekend, two days for a week in July. An empty berth costs her 80 euros a night.',
        facts: { feedback: { rating: 'up' } },
      },
    ],
  });

  // The blank at the start of the file's name belongs there. addFile builds an id from the
  // session's name, a blank and the file's name, so a file without a session is named by " Release
  // 2.4.md". Without the blank the id would be another one and lead to no file.
  addChat(library, {
    name: 'release notes',
    title: 'Release notes for 2.4',
    startedAt: workday(1, '17:05'),
    exchanges: [
      {
        you: 'Make release notes out of what Tomás wrote down. For harbour masters, so no technical words, and nothing about the waiting list.',
        steps: [
          {
            tool: 'memory_read',
            args: { id: `file:${namedId(' Release 2.4.md')}` },
            result: { status: 'ok', title: 'Release 2.4.md' },
          },
          { tool: 'write_file', args: { filename: 'Release notes 2.4.md' }, result: { status: 'ok' } },
        ],
        reply: `**New in Halyard: your bookings as a table**

Your accountant wants a list? Choose **Export** above your bookings, and you have all of them in one table, with boat, berth, nights and price. It opens in every spreadsheet.

**Free berths are easier to find**

They are green now, and you can also tell them apart when the sun shines on your screen.`,
      },
      {
        after: 4,
        you: 'Nice. Shorter, and begin with the sun.',
        reply: `**You can read your map in the sun again.** Free berths are green now.

**Your bookings as a table.** Choose **Export** above the list. Your accountant will like it.`,
      },
    ],
  });

  addChat(library, {
    name: 'onomichi',
    title: 'Four days in Onomichi',
    startedAt: workday(7, '20:15'),
    exchanges: [
      {
        you: 'I visit Jun in Onomichi for four days in April, and Setouchi Marina on one of them. What should I not miss?',
        reply: `- **Day 1** Arrive, eat ramen with Jun, walk up to Senkoji at sunset.
- **Day 2** Setouchi Marina. Sato wants to show you the harbour at low tide, so go in the morning.
- **Day 3** By bicycle over the first two bridges of the Shimanami Kaido, and back by ferry.
- **Day 4** The cat alley, and the train at two.

Your return flight is in the evening, so you need to be in Hiroshima by five.`,
      },
      {
        after: 2,
        you: 'Does Jun have a bicycle for me?',
        reply:
          'I don’t know. In your recordings he says that he moves there in spring, and nothing about bicycles. You can rent one at the harbour from seven in the morning.',
      },
    ],
  });

  addChat(library, {
    name: 'proposal for ingrid',
    title: 'Write the winter proposal for Fjordhamn',
    startedAt: workday(1, '18:30'),
    isUnread: true,
    state: { inboxItemId: namedId('todo winter proposal'), pickup: 'proactive' },
    exchanges: [
      {
        you: 'Write the winter proposal for Fjordhamn',
        sent: { inboxHandOff: { inboxItemId: namedId('todo winter proposal') } },
        reply: `I have a first version. It says 36 euros for each boat on land, from October to April, which makes **2,160 euros** for Ingrid’s 60 boats.

Her board meets on ${day(6)}. Shall I put it into a document that she can take along?`,
      },
    ],
  });

  // Written by a schedule and not typed by Mika: the state marks the chat as one, and the message
  // names the run. Both hold the id of the same automation.
  addChat(library, {
    name: 'friday run',
    title: 'What we decided this week',
    startedAt: workday(2, '16:00'),
    state: {
      sessionType: 'scheduled_task',
      automationChat: true,
      scheduledTaskId: namedId('automation friday'),
    },
    exchanges: [
      {
        you: 'Put together what was decided this week, one line each, with who does it.',
        sent: { scheduledRun: { id: namedId('automation friday') } },
        reply: `- Setouchi begins on the first with ten berths. *Mika*
- The button says “Tell me when something is free”. *Elin*
- Thursdays are free of meetings for a month. *Mika*
- Winter storage costs 36 euros a season. *Mika, Daniel*`,
      },
    ],
  });

  // Set by the clock and not by workdays: 26 × 60 minutes are 26 hours before now, whatever day
  // that is, so the chat stays recent when the account is built on a Monday.
  addChat(library, {
    name: 'spreadsheet',
    title: 'Sum only the visible rows',
    startedAt: minutesAgo(26 * 60),
    exchanges: [
      {
        you: 'Which formula sums only the rows that are not filtered out?',
        reply:
          '`=SUBTOTAL(109, D2:D500)`. The 109 leaves out rows that a filter or you yourself have hidden.',
      },
    ],
  });

  // Comes last, because it copies titles from sessions that have to be in the records by now.
  rememberWhatWasSaid(library);
}

/**
 * Writes the memory as if it had grown out of the conversations: lasting facts about Mika, recent
 * facts with the session that each came from, and a single update.
 */
function rememberWhatWasSaid(library: Library): void {
  const { records, diary } = library;
  // Points to a session as the source of a fact. The title is looked up so that it cannot differ
  // from the session's own; if no session has that id, it is empty and nothing fails. The time is
  // noon of the given workday, not the time of the session itself, so the number has to be chosen
  // to suit it.
  const from = (name: string, back: number) => ({
    kind: 'session' as const,
    id: namedId(name),
    title: records.sessions.find(({ id }) => id === namedId(name))?.title ?? '',
    observedAt: isoTime(diary.workday(back, '12:00')),
  });
  // Makes one list line for each fact, with a key in an HTML comment, which Markdown does not
  // show. The key is the first eight characters of the fact's namedId, so it depends on the
  // wording alone: the same sentence keeps its key from run to run, and a reworded one gets
  // another.
  const keyed = (facts: string[]) =>
    facts.map((fact) => `- ${fact} <!-- noriva:key ${namedId(fact).slice(0, 8)} -->`).join('\n');
  // Keeps the other fields that the memory already has and replaces these three. Mika's name comes
  // from the stored people, so addPeople has to run first; otherwise the sentence would begin with
  // "undefined". The recent facts go from the newest to the oldest, at 1, 2, 3 and 7 workdays
  // back. The update has its key in a field of its own, so its text does not go through keyed.
  records.memory = {
    ...records.memory,
    about: [
      {
        content: keyed([
          `${personNamed(library, 'Mika')?.displayName} looks after the product at Halyard, a booking tool for small marinas`,
          'Works from Lisbon, speaks English and Japanese',
          'Likes short answers, and examples before rules',
          'Elin eats no fish',
        ]),
        source: null,
      },
    ],
    recent: [
      {
        content: keyed(['Release 2.4 goes out on Tuesday, without the new calendar']),
        source: from('weekly planning', 1),
      },
      {
        content: keyed(['Marguerite tries the waiting list in May', 'A free berth costs her nine calls']),
        source: from('marguerite', 2),
      },
      { content: keyed(['Setouchi Marina begins with ten berths']), source: from('setouchi', 3) },
      { content: keyed(['Fjordhamn may leave because of winter prices']), source: from('fjordhamn', 7) },
    ],
    updates: [
      {
        key: 'stand-up',
        content: '- The export is on staging',
        source: from('stand-up', 0),
      },
    ],
  };
}
