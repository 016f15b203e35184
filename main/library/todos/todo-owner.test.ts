/*
 * Lays the overlay for a choice over a stored row and reads the result back, as the user sees it
 * before the back end has answered.
 */
import { expect, test } from 'vitest';
import { type OwnerChoice, type OwnerInfo, ownerInfoOf, ownerOverlay } from './todo-owner.ts';

const doer = { personId: 'aiko', displayName: 'Aiko', isSelf: false };
/**
 * Starts with an earlier, tracked choice, none of which may survive in the results.
 */
const row = { ownerDoer: doer, metadata: { owner_override: { kind: 'name', name: 'Ken', tracked: true } } };

test.each<[OwnerChoice, OwnerInfo]>([
  [{ kind: 'clear' }, { doer }],
  [{ kind: 'me' }, { override: { kind: 'me' }, doer }],
  [
    { kind: 'name', name: 'Jun' },
    { override: { kind: 'name', name: 'Jun' }, doer },
  ],
  [{ kind: 'speaker', speakerNo: 3 }, { override: { kind: 'speaker', speakerNo: 3 } }],
  [
    { kind: 'person', personId: 'aiko' },
    { override: { kind: 'person' }, doer },
  ],
  [{ kind: 'person', personId: 'jun' }, { override: { kind: 'person' } }],
  [
    { kind: 'person', personId: 'jun', displayName: 'Jun' },
    { override: { kind: 'person' }, doer: { personId: 'jun', displayName: 'Jun', isSelf: false } },
  ],
])('while the choice %j is on its way', (choice, shown) => {
  // An overlay without `ownerDoer` keeps the row's doer, while null removes it. The strict
  // comparison also fails on keys left behind as undefined.
  expect(ownerInfoOf({ ...row, ...ownerOverlay(row, choice) })).toStrictEqual(shown);
});
