/*
 * Plays lists of rows through both sides of the change protocol: tellingChanges works out what
 * differs from an edition, and withChanges lays that over the rows a window already has. Each
 * window hands its last edition back with the next question, which is how the teller knows what to
 * leave out. The later tests add the packing into text parts and then the whole bridge.
 */
import { expect, test } from 'vitest';
import { cutOff, startSynced } from '../library/library.fixture.ts';
import { joinBridge } from './joined-bridge.fixture.ts';
import {
  type Edition,
  numberingRecords,
  packed,
  tellingChanges,
  unpacked,
  withChanges,
} from './rows-crossing.ts';

type Row = { id: string; text: string };

/** "a1" is the row "a" with the text "1", and always the same record. */
function rowsOf(list: string): Row[] {
  return (list.match(/\w\d/g) ?? []).map((name) => {
    const [id = '', text = ''] = name;
    // numberingRecords marks by identity, so a fresh object with the same text would count as a
    // changed row.
    RECORDS[name] ??= { id, text };
    return RECORDS[name];
  });
}
const RECORDS: Record<string, Row> = {};

test('every window ends with the core’s rows, however many editions it has missed', () => {
  const tell = tellingChanges<Row>(numberingRecords());
  const lists = [
    'a1 b1 c1',
    'a1 b2 c1',
    'a1 b1 c1',
    'c1 a1 b1',
    'c1 b1',
    'd1 c1 a1 b1',
    '',
    'a1 b3',
    'a1 b3',
  ];
  // Indexed by how many turns a window lets pass between two questions: window 5 asks at turns 0
  // and 5 only. Every question raises the edition, so turn 0 alone uses up editions 1 to 4.
  const windows: (Edition<Row> | undefined)[] = [];
  for (const [turn, list] of lists.entries()) {
    for (const every of [1, 2, 3, 5].filter((every) => turn % every === 0)) {
      const known = windows[every];
      windows[every] = withChanges(known?.rows ?? [], tell(rowsOf(list), known?.edition));
      expect(windows[every].rows).toEqual(rowsOf(list));
    }
  }
});

test('of one changed row only that row crosses', () => {
  const tell = tellingChanges<Row>(numberingRecords());
  const first = withChanges([], tell(rowsOf('a1 b1')));
  const changes = tell(rowsOf('a1 b2'), first.edition);
  // Row "a" has stood since edition 1, which the window has, and "b" since edition 2, so "b"
  // crosses with its place 1. Length and places are the same, so no order comes along.
  expect(changes).toEqual({ edition: 2, changed: [[1, { id: 'b', text: '2' }]] });
  const second = withChanges(first.rows, changes);
  expect(second.rows[0]).toBe(first.rows[0]);
  expect(withChanges(second.rows, tell(rowsOf('a1 b2'), second.edition)).rows).toBe(second.rows);
});

test('thousands of rows cross whole, and whoever writes and reads them gives way in between', async () => {
  const rows = Array.from({ length: 2500 }, (_, place) => ({ id: `${place}`, text: 'a' }));
  let turns = 0;
  const giveWay = async () => void turns++;
  const answer = await packed(tellingChanges<Row>(numberingRecords())(rows), giveWay);
  expect(withChanges([], await unpacked(answer, giveWay)).rows).toEqual(rows);
  // At 1000 rows a part, 2500 rows make three parts. Work gives way only between parts, twice
  // while packing and twice while unpacking.
  expect(turns).toBe(4);
});

test('a to-do whose change still waits for the network crosses once', async () => {
  const { library, line, todoId } = await startSynced();
  line.meddler = async () => cutOff();
  const { bridge } = joinBridge({ answers: { 'library.listTodos': library.listTodos } });
  const { edition } = await bridge.library.todoChanges();
  await library.setTodoDone(todoId('Dentist'), true);
  const news = await bridge.library.todoChanges(edition);
  expect(news.parts).toEqual([expect.stringContaining('Dentist')]);
  // Asking again with the edition just received brings no parts, although the change is still
  // waiting.
  expect((await bridge.library.todoChanges(news.edition)).parts).toEqual([]);
});
