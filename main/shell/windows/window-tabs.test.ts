/*
 * Checks that routes and saved tabs from outside lose only their unusable parts, and become
 * undefined once no known section or no tab remains.
 */
import { describe, expect, test } from 'vitest';
import { normalizeRoute, normalizeTabs, type Route } from './window-tabs.ts';

describe('a route', () => {
  // The mere presence of a topic key decides the kind of companion, so a refused topic such as
  // 'new' never falls back to an id. A target's empty title stays, since it only has to be a
  // string, while an empty mimeType is dropped.
  test.each<[string, object, Route | undefined]>([
    ['of an unknown section is none', { section: 'settings' }, undefined],
    ['has a chat in its own section only', { section: 'sessions', topic: 't' }, { section: 'sessions' }],
    ['loses an id that is too long', { section: 'todos', selectedId: 'x'.repeat(129) }, { section: 'todos' }],
    [
      'loses a companion that doesn’t exist yet',
      { section: 'noriva', companion: { topic: 'new' } },
      { section: 'noriva' },
    ],
    [
      'takes a companion’s chat before its conversation',
      { section: 'files', companion: { topic: 't', id: 'c7', anchor: 'a' } },
      { section: 'files', companion: { topic: 't' } },
    ],
    [
      'keeps what its companion is about',
      {
        section: 'noriva',
        companion: {
          topic: 't',
          about: { kind: 'file', id: 'f', title: '', file: { size: 5, mimeType: '' }, x: 1 },
        },
      },
      {
        section: 'noriva',
        companion: { topic: 't', about: { kind: 'file', id: 'f', title: '', file: { size: 5 } } },
      },
    ],
  ])('%s', (_what, given, route) => {
    expect(normalizeRoute(given)).toEqual(route);
  });

  // With the conversation c7 a reply's anchor must end in "-c7": it is appended once, not doubled,
  // and "handoff-card-" anchors are left alone.
  test.each([
    ['handoff-42', 'handoff-42-c7'],
    ['handoff-42-c7', 'handoff-42-c7'],
    ['handoff-card-42', 'handoff-card-42'],
  ])('finds the card %s as %s', (anchor, found) => {
    const route = normalizeRoute({ section: 'noriva', companion: { id: 'c7', anchor } });
    expect(route?.companion).toEqual({ id: 'c7', anchor: found });
  });
});

describe('saved tabs', () => {
  const tab = { route: { section: 'todos' } };

  test('lose what can’t be opened, and show one that is there', () => {
    const long = { ...tab, title: 'x'.repeat(250) };
    // The active place is checked against the tabs that remain: one of three is dropped, so 2 is
    // out of range for two tabs and falls back to 0.
    const tabs = normalizeTabs({ tabs: [{ route: {} }, long, tab], active: 2 });
    expect(tabs).toEqual({ tabs: [{ ...tab, title: 'x'.repeat(200) }, tab], active: 0 });
    expect(normalizeTabs({ tabs: [tab, tab], active: 1.5 })?.active).toBe(0);
    // The list is cut to 50 before its tabs are read, and place 1 is still within it.
    expect(normalizeTabs({ tabs: Array(60).fill(tab), active: 1 })).toMatchObject({
      tabs: { length: 50 },
      active: 1,
    });
  });

  test('are none when no tab is left', () => {
    expect(normalizeTabs({ tabs: [{ route: { section: 'settings' } }], active: 0 })).toBeUndefined();
  });
});
