import { expect, it } from 'vitest';
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import type { AgentPlan } from '../../../../main/library/transcript/agent-plan.ts';
import { ago, NOW, plan, row } from '../../work.fixture.ts';
import { canStart, draftCountWords, sentCountWords, sentRows } from './plan-rows.ts';
import { headLine, stateLine } from './progress-words.ts';
import { checkingEndsIn } from './step-state.ts';
import { noteOf, startLabel, stepWord } from './step-words.ts';

const brief = { goal: 'Look', facts: [], limits: [], canAsk: false, shortened: false };
const step = { provider: 'claude', agent: 'Claude', mac: 'Mac', text: 'Look', brief } as const;
const CARD: AgentPlan = {
  planId: 'plan',
  steps: [
    { ...step, id: 's1' },
    { ...step, id: 's2', after: 's1' },
  ],
};

interface Situation {
  first?: string;
  second?: Partial<PlanRecordStep>;
  fields?: Partial<PlanRecord>;
  live?: Partial<AgentConversationRow>;
  starting?: true;
}

/** Unless it is said otherwise, the first step is complete and the second waits. */
function read({ first = 'completed', second, fields, live, starting }: Situation) {
  const record = plan(
    [{ status: first }, { status: 'waiting', after: 's1', conversationId: 'thread', ...second }],
    fields,
  );
  return { record, rows: sentRows(CARD, record, live ? [row(live)] : [], new Set(starting && ['s2']), NOW) };
}

const PAUSED = 'Noriva stopped after 3 automatic hand-overs';

it.each<[Situation, stepper: string, progress: string, head: string]>([
  [
    { first: 'running', fields: { paused: 'limit' }, second: { held: 'No' } },
    'Waits for step 1',
    'Starts after step 1',
    '0 of 2 steps · working',
  ],
  [
    { fields: { paused: 'limit' }, second: { held: 'No' } },
    `Paused | ${PAUSED} | Continue`,
    'Paused',
    '1 of 2 steps · paused',
  ],
  [
    { second: { held: 'Tests fail' } },
    'Not started | Tests fail | Start anyway',
    'Not started',
    '1 of 2 steps · waiting for you',
  ],
  [
    { fields: { continuedAt: ago(89_999) } },
    'Noriva is checking step 1',
    'Noriva is checking step 1',
    '1 of 2 steps · checking',
  ],
  [
    { fields: { continuedAt: ago(90_000) } },
    'Not started | Start anyway',
    'Not started',
    '1 of 2 steps · waiting for you',
  ],
  [
    { fields: { continuedAt: 'soon' } },
    'Not started | Start anyway',
    'Not started',
    '1 of 2 steps · waiting for you',
  ],
  [{ starting: true }, 'Starting…', 'Starting…', '1 of 2 steps · working'],
  [
    { second: { status: 'queued' }, live: { running: true, startedAt: ago(65_000) } },
    'Working · 1:05',
    'Working · 1:05',
    '1 of 2 steps · working',
  ],
  [{ live: { stopping: true, needsYou: 1 } }, 'Stopping…', 'Stopping…', '1 of 2 steps · working'],
  [{ live: { needsYou: 1, offline: true } }, 'Needs you', 'Needs you', '1 of 2 steps · working'],
  [
    { second: { status: 'failed', summary: '**No** disk' }, live: { needsYou: 1, outcome: 'failed' } },
    'Could not finish | No disk | Retry',
    "Couldn't finish",
    '1 step could not finish',
  ],
  [
    { first: 'failed', second: { status: 'not_started' } },
    'Not started',
    'Not started',
    '2 steps could not finish',
  ],
  [{ second: { status: 'pending' } }, 'Not started | Retry', 'Not started', '1 step could not finish'],
  [{ second: { id: 'other' } }, 'Not started | Retry', 'Not started', '1 step could not finish'],
  [{ second: { status: 'completed' } }, 'Done', 'Done', 'All 2 steps done'],
])('%j reads "%s"', (situation, stepper, progress, head) => {
  const { record, rows } = read(situation);
  const second = rows[1] ?? expect.unreachable();
  const { state, after } = second;
  const said = [
    stepWord(state, NOW, after),
    noteOf(state, second.record?.summary),
    canStart(second, record) && startLabel(state),
  ];
  expect(said.filter(Boolean).join(' | ')).toBe(stepper);
  expect(stateLine(state, NOW).words).toBe(progress);
  expect(
    headLine(
      rows.map((each) => each.state),
      record,
    ).words,
  ).toBe(head);
});

it('knows when a check runs out', () => {
  const left = (situation: Situation) => checkingEndsIn(read(situation).record, NOW);
  expect(left({ fields: { continuedAt: ago(30_000) } })).toBe(60_000);
  expect(left({ fields: { continuedAt: ago(30_000) }, second: { held: 'No' } })).toBeUndefined();
});

it('counts steps that follow each other apart from steps that run at once', () => {
  const atOnce = { ...CARD, steps: CARD.steps.map(({ after: _, ...each }) => each) };
  const { rows } = read({});
  expect([CARD, atOnce].flatMap((card) => [draftCountWords(card), sentCountWords(card, rows)])).toEqual([
    '2 steps',
    '1 of 2 done',
    '2 at once',
    '2 at once · 1 of 2 done',
  ]);
});
