import { expect, test } from 'vitest';
import { MAX_NAME } from '../../../main/bridge/limits.ts';
import type { Contact } from '../../../main/library/people/contact.ts';
import type { Person } from '../../../main/library/people/person.ts';
import { recipientsOf } from './connection.ts';
import { createTaskKeys, fieldsOf, taskDraft } from './task-draft.ts';

test('whoever the user knows can be asked, once both accounts have agreed', () => {
  const known = { emails: [], phones: [], isSelf: false, blocked: false, voiceSamples: 0 };
  const person = (name: string, more?: Partial<Person>): Person => ({
    ...known,
    id: name,
    displayName: name,
    linkedUserId: name,
    ...more,
  });
  const contact = (contactUserId: string, status: Contact['status'], direction?: string): Contact => ({
    contactUserId,
    name: contactUserId,
    status,
    direction,
  });
  const people = [
    person('connected'),
    person('asked'),
    person('asks me'),
    person('stranger'),
    person('unlinked', { linkedUserId: undefined }),
    person('me', { isSelf: true }),
    person('blocked', { blocked: true }),
  ];
  const contacts = [
    contact('connected', 'accepted'),
    contact('asked', 'pending', 'outgoing'),
    contact('asks me', 'pending', 'incoming'),
    contact('blocked', 'accepted'),
  ];
  const connections = recipientsOf(people, contacts).map(({ person: { id }, connection }) => [
    id,
    connection,
  ]);
  expect(Object.fromEntries(connections)).toEqual({
    connected: 'connected',
    asked: 'requested',
    'asks me': 'none',
    stranger: 'none',
    unlinked: 'none',
  });
});

test('a title of the library that is too long for a task is cut, and an empty context stays a context', () => {
  const title = `${'long '.repeat(100)}`;
  const source = { title, context: '', sourceSessionTitle: title };
  const draft = taskDraft('p', { ...fieldsOf(source), message: ' Please ' }, source);
  expect(draft.title.length).toBeLessThanOrEqual(MAX_NAME);
  expect(draft.sourceSessionTitle?.length).toBeLessThanOrEqual(MAX_NAME);
  expect(draft).toMatchObject({ message: 'Please', context: '' });
  expect(taskDraft('p', fieldsOf({ title: 'A' }), { title: 'A' }).context).toBeUndefined();
});

test('the same draft has the same key, however often it is sent', () => {
  let keys = 0;
  const keyOf = createTaskKeys(() => String(++keys));
  const draft = (message: string, to = 'p') => taskDraft(to, { title: 'A', message }, { title: 'A' });
  const sent = [
    draft('one'),
    draft('one '),
    draft('two'),
    draft('two', 'q'),
    draft('two', 'q'),
    draft('one'),
  ];
  expect(sent.map(keyOf)).toEqual(['1', '1', '2', '3', '3', '4']);
});
