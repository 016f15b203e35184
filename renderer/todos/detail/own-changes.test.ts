/*
 * Walks one to-do through own choices and later list rows, checking which choices still lie over
 * the row and which are dropped.
 */
import { expect, test } from 'vitest';
import { todo } from '../todos.fixture.ts';
import { itemOf, type OwnChanges, withOwn, withRow } from './own-changes.ts';

test('each tag is added to the one before, however late the list shows it, and another device’s word counts', () => {
  const listed = (...tags: string[]) => todo('Dentist', { tags });
  const add = (own: OwnChanges, tag: string) => withOwn(own, { tags: [...(itemOf(own).tags ?? []), tag] });
  let own: OwnChanges = { row: listed('Private'), patches: [] };
  own = add(add(own, 'alpha'), 'beta');
  // This row matches the first patch, which goes; the one that adds beta stays.
  own = withRow(own, listed('Private', 'alpha'));
  own = add(own, 'gamma');
  expect(itemOf(own).tags).toEqual(['Private', 'alpha', 'beta', 'gamma']);

  // Whatever else changes meanwhile says nothing of them.
  own = withRow(own, { ...own.row, title: 'Dentist at nine' });
  own = withRow(own, { ...own.row, priority: 'high' });
  expect(itemOf(own)).toMatchObject({ title: 'Dentist at nine', priority: 'high', tags: { length: 4 } });
  // The row now equals the newest patch, so that one and those before it go.
  own = withRow(own, listed('Private', 'alpha', 'beta', 'gamma'));
  expect(own.patches).toEqual([]);

  own = withOwn(own, { tags: [], due: null });
  expect(itemOf(own).tags).toEqual([]);
  // Tags differ from the previous row and from the patch, so the outside change wins.
  expect(itemOf(withRow(own, listed('From the phone'))).tags).toEqual(['From the phone']);
  expect(withRow(own, todo('Dentist')).patches).toEqual([]);
});
