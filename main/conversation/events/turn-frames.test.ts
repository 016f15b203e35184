import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { parseTurn } from './agent-turn.ts';
import { minute, turned } from './log.fixture.ts';
import { eventText, partsOf, type SessionEvent, turnVersion } from './session-event.ts';
import {
  applyTurnFrame,
  frameMovesList,
  parseNativeTurnFrame,
  parseTurnFrame,
  type StallMap,
} from './turn-frames.ts';

const running = (text: string, version: number, task: StoredRecord = {}) =>
  turned('t', minute(0), { status: 'running', version, ...task }, text);
const frame = (version: number, fields: StoredRecord = {}) => {
  const read = parseTurnFrame(JSON.stringify({ conversationId: 's', taskId: 't', version, ...fields }));
  if (!read) throw new Error('no frame');
  return read;
};
const words = (event: SessionEvent) => partsOf(event.content)[0]?.text;

describe('a frame', () => {
  const stored = running('Hello', 3);
  const apply = (
    event: SessionEvent,
    version: number,
    fields: StoredRecord,
    stalls: StallMap = new Map(),
  ) => {
    const applied = applyTurnFrame(event, frame(version, fields), stalls);
    return typeof applied === 'object' ? [words(applied), turnVersion(applied)] : applied;
  };

  test.each<[string, SessionEvent, number, StoredRecord, ReturnType<typeof apply>]>([
    ['continues the reply', stored, 4, { offset: 5, appendText: ' there' }, ['Hello there', 4]],
    ['that is known changes nothing', stored, 3, { offset: 5, appendText: ' there' }, undefined],
    ['with words that are there only counts', stored, 4, { offset: 1, appendText: 'ell' }, ['Hello', 4]],
    ['may rewrite the end', stored, 4, { offset: 4, appendText: ' yes' }, ['Hell yes', 4]],
    ['without words changes none', stored, 4, { offset: 2 }, ['Hello', 4]],
    ['beyond the reply shows that one is missing', stored, 4, { offset: 6, appendText: '!' }, 'gap'],
    ['from nowhere shows it too', stored, 4, { offset: -1, appendText: '!' }, 'gap'],
    ['comes too late for a turn that ended', running('', 3, { status: 'completed' }), 4, {}, undefined],
    ['begins a turn without a version', running('', Number.NaN, { version: null }), 1, {}, ['', 1]],
  ])('%s', (_, event, version, fields, expected) => {
    expect(apply(event, version, fields)).toEqual(expected);
  });

  test('waits after a gap until a pull has stored a newer version', () => {
    const stalls: StallMap = new Map();
    expect(apply(stored, 4, { offset: 9, appendText: '!' }, stalls)).toBe('gap');
    expect(apply(stored, 5, { offset: 5, appendText: '!' }, stalls)).toBeUndefined();
    expect(apply(running('Hello all', 4), 5, { offset: 9, appendText: '!' }, stalls)).toEqual([
      'Hello all!',
      5,
    ]);
    expect(stalls.size).toBe(0);
  });

  test('that brings words alone leaves the list of steps the very same, however long', () => {
    const before = running('Hello', 3, { items: [{ id: 'a', type: 'tool', tool: { toolKind: 'read' } }] });
    const after = applyTurnFrame(before, frame(4, { offset: 5, appendText: '!' }), new Map());
    if (typeof after !== 'object') throw new Error('not applied');
    expect(parseTurn(after)?.items).toBe(parseTurn(before)?.items);
  });

  test('replaces items in their place and adds new ones', () => {
    const tool = (id: string, status: string) => ({
      id,
      type: 'tool',
      status,
      tool: { toolKind: 'read', title: id },
    });
    const before = running('', 1, { items: [tool('a', 'in_progress'), tool('b', 'completed')] });
    const after = applyTurnFrame(
      before,
      frame(2, { items: [tool('c', 'pending'), tool('a', 'completed'), {}] }),
      new Map(),
    );
    if (typeof after !== 'object') throw new Error('not applied');
    expect(parseTurn(after)?.items.map(({ id, status }) => [id, status])).toEqual([
      ['a', 'completed'],
      ['b', 'completed'],
      ['c', 'pending'],
    ]);
    expect(frameMovesList(before, after)).toBe(false);
    expect(frameMovesList(running('', 1), after)).toBe(true);
  });
});

test('a reply arrives whole, however it is cut and however often a frame is repeated', () => {
  const pieces = fc.array(fc.string({ minLength: 1, unit: 'binary' }), { minLength: 1, maxLength: 20 });
  fc.assert(
    fc.property(pieces, fc.infiniteStream(fc.boolean()), (cut, repeats) => {
      let event = running('', 0);
      let offset = 0;
      cut.forEach((appendText, at) => {
        const next = frame(at + 1, { offset, appendText });
        for (const each of repeats.next().value ? [next, next] : [next]) {
          const applied = applyTurnFrame(event, each, new Map());
          if (typeof applied === 'object') event = applied;
        }
        offset += appendText.length;
      });
      expect(eventText(event.content)).toBe(cut.join('').trim());
    }),
  );
});

test.each<[StoredRecord, StoredRecord | undefined]>([
  [{ nativeTurn: { user: 'Hi', until: 2 } }, { running: { user: 'Hi', until: 2 } }],
  [{ nativeTurn: { user: 'Hi', until: 1 }, replied: true }, { replied: true }],
  [{ nativeTurn: null }, {}],
  [{ nativeTurn: { user: 'Hi', until: 2 }, taskId: '' }, undefined],
  [{ replied: true }, undefined],
])('news of the agent’s own application %j', (fields, expected) => {
  const read = parseNativeTurnFrame(JSON.stringify({ conversationId: 's', ...fields }), 1);
  expect(read).toStrictEqual(expected && { conversationId: 's', ...expected });
});
