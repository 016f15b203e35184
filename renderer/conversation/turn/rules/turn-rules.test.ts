/*
 * Pins the rules that lay out a turn before it is drawn: how it splits around messages the user
 * sent meanwhile, how steps and files interleave with its words, how steps nest, where its status
 * stands and what it changed. Fixtures build the turns, and small printers shorten the results to
 * strings, so that one expectation holds a whole layout.
 */
import { describe, expect, test } from 'vitest';
import type { ItemStatus, NoticeItem } from '../../../../main/conversation/events/turn-item.ts';
import { isYou, type StepNode, sameNode, stepTree } from '../../steps/step-tree.ts';
import { anEdit, anOutput, aRequest, aTool, aTurn } from '../turn.fixture.ts';
import { partStanding, turnChanges } from './part-standing.ts';
import { entryRuns, replyFlow } from './reply-flow.ts';
import { type ShownTurn, turnSteps } from './shown-turn.ts';
import { turnParts, wholePart } from './turn-parts.ts';

/**
 * Without `replyAt` the message leaves the cut where it was; with an author it isn't the user's
 * and splits nothing.
 */
function steer(
  id: string,
  replyAt?: number,
  status: ItemStatus = 'completed',
  author?: 'noriva',
): NoticeItem {
  // The time comes from the id, so `at m` in an expectation shows which message timed a part.
  const message = { messageId: id, at: `at ${id}` };
  return { id, type: 'notice', status, replyAt, notice: { code: 'steered', text: id, message, author } };
}

/**
 * `One[a,b]` is a worker's part with those words and two steps. Whitespace is dropped because a
 * cut may leave line breaks at the edge of a part.
 */
const outline = (turn: ShownTurn) =>
  turnParts(turn).map((part) =>
    part.kind === 'user'
      ? `${part.text}${part.read ? '' : ' (unread)'}`
      : `${part.turn.text.replace(/\s+/g, '')}[${turnSteps(part.turn).map(({ id }) => id)}]`,
  );

describe('the parts of a turn', () => {
  // The paragraphs start at 0, 5 and 10, so place 2 lies in `One` and place 6 in `Two`.
  const text = 'One\n\nTwo\n\nThree';
  const said = (id: string, replyAt?: number) =>
    ({ id, title: id, status: 'done', you: true, replyAt }) as const;
  const did = { id: 'a', title: 'a', status: 'done' } as const;

  // In the third row the cut for `n` stays where `m` put it, and the stretch between them has
  // neither entries nor words, so it makes no part. Pending and failed messages end no stretch,
  // which leaves `a` with all the words. Ready steps without places cut at 0, so `a` gets a part
  // without words.
  test.for<[string, Partial<ShownTurn>, string[]]>([
    [
      'two messages',
      { items: [aTool('a'), steer('m', 2), steer('n', 6), aTool('b')] },
      ['One[a]', 'm', 'Two[]', 'n', 'Three[b]'],
    ],
    ['a message before anything', { items: [steer('m')] }, ['m', 'OneTwoThree[]']],
    ['a cut never goes back', { items: [steer('m', 6), steer('n', 1)] }, ['OneTwo[]', 'm', 'n', 'Three[]']],
    [
      'untaken messages go last',
      { items: [steer('m', 2, 'pending'), steer('n', 2, 'failed'), aTool('a')] },
      ['OneTwoThree[a]', 'm (unread)', 'n (unread)'],
    ],
    [
      'a step stays with its parent',
      { items: [aTool('a'), steer('m', 2), aTool('b', { parentId: 'a' })] },
      ['One[a,b]', 'm', 'TwoThree[]'],
    ],
    [
      'words of the product AI are a step',
      { items: [steer('m', 2, 'completed', 'noriva')] },
      ['OneTwoThree[m]'],
    ],
    ['ready steps without places', { steps: [did, said('m')] }, ['[a]', 'm', 'OneTwoThree[]']],
    ['ready steps with places', { steps: [did, said('m', 2)] }, ['One[a]', 'm', 'TwoThree[]']],
  ])('%s', ([, fields, parts]) => {
    expect(outline({ ...aTurn({ text }), ...fields })).toEqual(parts);
  });

  // The cut for `m` falls at 4, so place 8 in the whole answer becomes 4 in the part that begins
  // there.
  test('ready steps keep their place in the words of a later part', () => {
    const steps = [said('m', 2), { ...did, replyAt: 8 }];
    expect(turnParts({ ...aTurn({ text }), steps }).at(-1)).toMatchObject({
      turn: { steps: [{ replyAt: 4 }] },
    });
  });

  // The later part is keyed by its index, 2, after the first part and the message. The first
  // worker's part has the same key as an unsplit turn.
  test('each counts its time from the message that it follows, and only the last asks or is undone', () => {
    const items = [aTool('a'), steer('m', 2), aTool('b', { replyAt: 8 })];
    const turn = aTurn({ text, items, startedAt: 'start', finishedAt: 'end', undone: { files: 1 } });
    expect(turnParts(turn)).toMatchObject([
      { key: 'turn', last: false, turn: { startedAt: 'start', finishedAt: 'at m', undone: undefined } },
      { kind: 'user' },
      {
        key: 'part-2',
        from: 4,
        turn: { startedAt: 'at m', finishedAt: 'end', items: [{ replyAt: 4 }], undone: { files: 1 } },
      },
    ]);
    // While the turn runs, its last part counts from the start of the whole turn, not from `at m`.
    expect(turnParts({ ...turn, status: 'running', request: aRequest() })).toMatchObject([
      { turn: { status: 'running', request: undefined } },
      {},
      { turn: { startedAt: 'start', request: { id: 'request' } } },
    ]);
  });
});

// Places 2 and 3 both lie in the first `Yes`, so what happened there follows that paragraph. A
// step without a place leads, while a file without one closes the flow.
test('steps and files stand where they happened, and files without a place at the end', () => {
  const items = [
    anOutput('last', 'z.md'),
    aTool('a'),
    { ...anOutput('x', 'x.md'), replyAt: 2 },
    aTool('b', { replyAt: 2 }),
    { ...anOutput('y', 'y.md'), replyAt: 3 },
  ];
  const read = (turn: ShownTurn) =>
    replyFlow(turn).flatMap((piece) =>
      'text' in piece
        ? `${piece.text}@${piece.offset}`
        : entryRuns(piece.entries).map((run) => `${'nodes' in run ? 'steps' : 'files'} ${run.key}`),
    );
  const turn = aTurn({ text: 'Yes\n\nYes', items });
  expect(read(turn)).toEqual(['steps a', 'Yes@0', 'files x', 'steps b', 'files y', 'Yes@5', 'files last']);
  // An undone turn keeps its steps but shows no files.
  expect(read({ ...turn, undone: { files: 1 } })).toEqual(['steps a', 'Yes@0', 'steps b', 'Yes@5']);
  expect(read({ ...turn, steps: [] })).toEqual(['Yes\n\nYes@0']);
});

// A step that names itself or an unknown parent becomes a root, so a bad `parentId` never hides
// it.
test('a step nests under a parent that stands anywhere, and a row stays the same while its own items do', () => {
  const items = [
    aTool('child', { parentId: 'later' }),
    aTool('own', { parentId: 'own' }),
    aTool('lost', { parentId: 'none' }),
    aTool('later'),
    steer('m'),
  ];
  const drawn = (node: StepNode): string =>
    `${isYou(node) ? 'you' : node.step.id}(${node.children.map(drawn)})`;
  const before = stepTree(turnSteps({ items }));
  expect(before.map(drawn)).toEqual(['own()', 'lost()', 'later(child())', 'you()']);
  const after = stepTree(turnSteps({ items: [...items, aTool('new', { parentId: 'child' })] }));
  // The new step is a grandchild of `later`, so only that row changes, though both trees are built
  // afresh.
  expect(before.map((node, place) => sameNode(node, after[place]))).toEqual([true, true, false, true]);
});

const onControl = () => {};
test.for<[Partial<ShownTurn>, Parameters<typeof partStanding>[1], string]>([
  [{ status: 'running' }, {}, 'live'],
  [{ status: 'running' }, { device: { asleep: true } }, 'state'],
  [{ status: 'running', request: aRequest() }, { onControl }, 'stop in the head'],
  [{ status: 'running', request: aRequest() }, { onControl, headless: true }, 'state'],
  [{ status: 'running', request: aRequest() }, {}, 'state'],
  [{ status: 'queued' }, { onControl }, 'state'],
  [{ status: 'queued', provider: 'tovra' }, {}, 'over its words'],
  [{ status: 'running' }, { remote: {} }, 'over its words'],
  [{ status: 'failed' }, {}, 'over its words'],
])('the status of %j with %j: %s', ([fields, inputs, where]) => {
  const { ongoing, stopsInHead, foot } = partStanding(wholePart({ ...aTurn(), ...fields }), inputs);
  // Comparing with a list of one also proves that the status never stands in two places at once.
  expect([!ongoing && 'over its words', stopsInHead && 'stop in the head', foot].filter(Boolean)).toEqual([
    where,
  ]);
});

// An edit by this other provider gives no totals by itself; with a checkpoint the turn has totals,
// here of zero.
test.for([
  [aTurn({ items: [anEdit('a', 3)] }), { added: 3, removed: 1, undone: false }],
  [aTurn({ items: [anEdit('a')], undone: { files: 1 } }), { added: 0, removed: 0, undone: true }],
  [aTurn({ items: [anEdit('a')], provider: 'codex' }), undefined],
  [aTurn({ provider: 'codex', checkpointed: 1 }), { added: 0, removed: 0, undone: false }],
] as const)('what a turn changed, case %#', ([turn, totals]) => {
  expect(turnChanges(turn)).toEqual(totals);
});
