/*
 * Checks the wording rules of a tray row and of the needs-you list against small fixture records.
 * Each table overrides a few fields of a default row, request or plan and compares the words that
 * come out. Some cases set two competing fields at once, which pins down the one that wins. The
 * last table goes through pendingTrayRows first, so its wording is tested on rows as the tray
 * really derives them.
 */
import { expect, it } from 'vitest';
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import type { AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { ago, NOW, plan, request, row } from '../../work.fixture.ts';
import { askOf, askStatus, doneLine, needsText, pendingWords, rowFailed } from './row-words.ts';
import { pendingTrayRows } from './tray-entries.ts';

// Each case changes one field of the fixture's request, so a refusal can only come from that
// field. The length limit is inclusive: 120 characters still answer in the row, 121 don't.
it.each<[Partial<AgentRequest>, boolean]>([
  [{ payload: 'x'.repeat(120) }, true],
  [{ payload: 'x'.repeat(121) }, false],
  [{ payload: 'a\nb' }, false],
  [{ truncated: true }, false],
  [{ outsideSandbox: true }, false],
  [{ outsideFolder: true }, false],
  [{ hiddenCharacters: true }, false],
  [{ kind: 'plan' }, false],
])('a row answers %j by itself: %s', (fields, answers) => {
  expect(askOf(row({ request: request(fields) }))?.command !== undefined).toBe(answers);
});

const WHICH = { id: 'q', header: '', question: 'Which?', multiSelect: false, options: [] };

// Only a marker followed by a blank and some text counts as a step: "1. a", "  2) b" and "- c"
// make 3, while "*d" and the bare "- " are passed over. Without a payload the count is 0 and its
// part is dropped.
it.each<[Partial<AgentRequest>, tray: string, list: string]>([
  [{}, 'Needs your OK', 'Needs your OK · Run a command'],
  [{ kind: 'question', questions: [WHICH] }, 'Has a question', 'Has a question · Which?'],
  [{ kind: 'plan', payload: '1. a\n  2) b\n- c\n*d\n- ' }, 'Has a plan · 3 steps', 'Has a plan · 3 steps'],
  [{ kind: 'plan', payload: undefined }, 'Has a plan', 'Has a plan'],
])('%j reads "%s"', (fields, ...words) => {
  // False asks for the tray's words and true for the list's, in the order of the two expected
  // strings.
  expect([false, true].map((list) => askStatus({ request: request(fields) }, list))).toEqual(words);
});

// An unconfirmed stop wins over the failed outcome beside it. A stopped turn is no bad end, so the
// words fall back to the plain request for an OK.
it.each<[Partial<AgentConversationRow>, string, boolean]>([
  [{ stopUnconfirmed: true, outcome: 'failed' }, "Couldn't confirm it stopped", true],
  [{ outcome: 'failed' }, 'Failed', true],
  [{ outcome: 'unknown' }, "Didn't finish", true],
  [{ outcome: 'stopped' }, 'Needs your OK', false],
  [{ outcome: 'failed', provider: 'tovra' }, 'Needs your OK', false],
])('%j needs the user with "%s"', (fields, words, failed) => {
  expect([needsText(row(fields)), rowFailed(row(fields))]).toEqual([words, failed]);
});

// The outcome is looked at first, so unread changes the words only of a row that has none.
it.each<[Partial<AgentConversationRow>, string, string]>([
  [{ unread: true }, 'Done · click to read', 'check'],
  [{}, 'Finished', 'check'],
  [{ unread: true, outcome: 'stopped' }, 'Stopped', 'stopSolid'],
  [{ unread: true, outcome: 'failed' }, 'Failed', 'warning'],
  [{ outcome: 'unknown' }, "Didn't finish", 'warning'],
])('%j has ended with "%s"', (fields, words, icon) => {
  expect(doneLine(row(fields))).toEqual({ words, icon });
});

// A case without a fourth string expects no start button.
it.each<[Partial<PlanRecordStep>, Partial<PlanRecord>, string, string?]>([
  [{}, { paused: 'limit' }, 'Noriva stopped after 3 automatic hand-overs', 'Continue'],
  [{ held: 'Tests fail' }, {}, 'Tests fail', 'Start anyway'],
  [{}, {}, 'Not started', 'Start anyway'],
  [{}, { continuedAt: ago(1000) }, 'Noriva is checking step 1', undefined],
  [{ after: 'gone' }, {}, 'Waits', undefined],
  [{ status: 'pending' }, {}, 'Waits for step 1', undefined],
  [{ status: 'not_started' }, {}, 'Not started', 'Retry'],
])('the step %j of a plan %j reads "%s"', (step, fields, status, start) => {
  // The case's step is spread last, so it can replace both the status and the s1 that the step
  // waits for. The completed s1 gives no row, which leaves one answer per plan.
  const record = plan([{ status: 'completed' }, { status: 'waiting', after: 's1', ...step }], fields);
  expect(pendingTrayRows([record]).map((each) => pendingWords(each, record, NOW))).toEqual([
    { status, start },
  ]);
});
