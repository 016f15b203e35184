/*
 * Checks which settings pages are listed, which links lead below a page, and which titles are
 * passed on the way back out. The first two tests hand listedPages and hasSubpage small made-up
 * inputs. The last one sends each place through shownPlace, subpageTitle and stepOut, as the
 * settings view does, until no step is left. The fixtures are spread into variants and not
 * changed, so the tests don't affect each other.
 */
import { expect, test } from 'vitest';
import { CONTEXT_LAYER, DICTATION, MAIN_CHAT_ANY_THREAD } from '../../../main/account/feature-flags.ts';
import { hasSubpage, listedPages } from '../pages/settings-pages.ts';
import { type SettingsPlace, shownPlace, stepOut, subpageTitle } from './settings-place.ts';

const SATO = { id: 'sato', displayName: 'Sato Ken', voiceSamples: 0, blocked: true, isSelf: false };
/**
 * Blocked as well, so that in the tests below only isSelf can be what keeps the blocked people
 * closed.
 */
const SELF = { ...SATO, id: 'mika', blocked: true, isSelf: true };
const NOTHING = { flags: {}, meetingCapture: false };

/**
 * Joined into one string, so that a comparison checks the order of the pages along with which ones
 * there are.
 */
const idsOf = (pages: ReturnType<typeof listedPages>) => pages.map(({ id }) => id).join(' ');

test('a page is listed once there is something to set on it', () => {
  const always = 'account general sessions todos files noriva-ai agents privacy help';
  expect(idsOf(listedPages(NOTHING))).toBe(always);
  expect(idsOf(listedPages({ ...NOTHING, people: [SATO] }))).toBe(always.replace('files', 'people files'));
  const flags = { [DICTATION]: true, [MAIN_CHAT_ANY_THREAD]: true, [CONTEXT_LAYER]: true };
  // No people are passed here and their page is still expected, so having somebody to show isn't
  // the only thing that lists it.
  expect(idsOf(listedPages({ flags, meetingCapture: true }))).toBe(
    'account general meetings dictation sessions todos people files noriva-ai main-chat agents privacy help',
  );
});

test('a link leads below a page only where something is there', () => {
  expect(hasSubpage('blocked', NOTHING)).toBe(false);
  expect(hasSubpage('blocked', { ...NOTHING, people: [SELF] })).toBe(false);
  expect(hasSubpage('blocked', { ...NOTHING, people: [SATO] })).toBe(true);
  expect(hasSubpage('voice', { ...NOTHING, people: [SATO] })).toBe(false);
  expect(hasSubpage('voice', { ...NOTHING, people: [{ ...SATO, voiceSamples: 1 }] })).toBe(true);
  expect(hasSubpage('catalog', NOTHING)).toBe(true);
});

/** The titles from a place on, one step back at a time. */
function wayOut(from: SettingsPlace, people = [SATO]): string[] {
  const titles: string[] = [];
  const pages = listedPages({ ...NOTHING, people });
  // Ends when stepOut has nothing left to close. From the blocked Sato, the person goes first,
  // then the subpage, then the page itself gives undefined: three titles. Somebody who isn't found
  // is not shown and so costs no step, which leaves one.
  for (let place: SettingsPlace | undefined = from; place; ) {
    const shown = shownPlace(place, pages, people);
    titles.push(subpageTitle(shown) ?? shown.page.label);
    place = stepOut(place, shown);
  }
  return titles;
}

test.each<[SettingsPlace, string[]]>([
  [{ page: 'people', subpage: 'blocked', person: 'sato' }, ['Sato Ken', 'Blocked people', 'People']],
  [{ page: 'people', person: 'somebody gone' }, ['People']],
  [{ page: 'noriva-ai', subpage: 'memory' }, ['What Noriva remembers', 'Noriva AI']],
  // Nothing is below another page than its own, and a page that isn't listed waits behind the account.
  [{ page: 'general', subpage: 'memory' }, ['General']],
  [{ page: 'meetings' }, ['Account']],
])('from %j one steps back over %j', (place, titles) => {
  expect(wayOut(place)).toEqual(titles);
});
