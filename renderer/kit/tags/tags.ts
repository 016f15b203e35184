/** The user's own words on sessions, to-dos and files. Names that differ only in their case are one tag. */
import { MAX_TAG_LENGTH, MAX_TAGS_PER_ITEM, type TagChange } from '../../../main/library/records/tags.ts';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { language, t } from '../translator.ts';

export interface Tagged {
  tags?: readonly string[];
}

export function normalizeTagName(name: string): string {
  return name.trim().slice(0, MAX_TAG_LENGTH);
}

export function isSameTag(one: string, other: string): boolean {
  return one === other || keyOf(one) === keyOf(other);
}

/** Lists ask for the same few names thousands of times. */
const keys = new Map<string, string>();

function keyOf(name: string): string {
  const known = keys.get(name);
  if (known !== undefined) return known;
  const key = name.toLocaleLowerCase(language);
  keys.set(name, key);
  return key;
}

/** Each tag once, as it was first spelled, in alphabetical order. */
export function collectTagNames(...lists: readonly (readonly string[])[]): string[] {
  const names = new Map<string, string>();
  for (const name of lists.flat().map(normalizeTagName)) {
    if (name && !names.has(keyOf(name))) names.set(keyOf(name), name);
  }
  return [...names.values()].sort((one, other) => one.localeCompare(other, language));
}

export function tagsOf(items: readonly Tagged[]): string[] {
  // Thousands of items share a few tags.
  const names = new Set<string>();
  for (const { tags = [] } of items) for (const tag of tags) names.add(tag);
  return collectTagNames([...names]);
}

/** Whether an item has the tag. Without one to look for every item fits. */
export function hasTag({ tags = [] }: Tagged, tag: string | undefined): boolean {
  return tag === undefined || tags.some((each) => isSameTag(each, tag));
}

export function addTag(tags: readonly string[], name: string): string[] | 'known' | 'full' {
  if (tags.some((each) => isSameTag(each, name))) return 'known';
  return tags.length >= MAX_TAGS_PER_ITEM ? 'full' : [...tags, name];
}

/** The tags of the items, the most used first. */
export function tagVocabulary(items: readonly Tagged[]): string[] {
  const uses = new Map<string, number>();
  for (const { tags = [] } of items) {
    for (const key of new Set(tags.map((tag) => keyOf(tag.trim())))) uses.set(key, (uses.get(key) ?? 0) + 1);
  }
  const usesOf = (name: string) => uses.get(keyOf(name)) ?? 0;
  return tagsOf(items).sort((one, other) => usesOf(other) - usesOf(one));
}

/** With the line before it and "New Tag…", a menu has no room for more. */
const MENU_TAGS = 17;

export function tagsItem(vocabulary: readonly string[], selected: readonly Tagged[]): MenuEntry {
  return { id: 'tags', label: t('menu.ctx.tags'), submenu: tagItems(vocabulary, selected) };
}

export function tagItems(vocabulary: readonly string[], selected: readonly Tagged[]): MenuEntry[] {
  const names = vocabulary
    .slice(0, MENU_TAGS)
    .map((label, place) => ({ id: `tag:${place}`, label, checked: allHave(selected, label) }));
  const newTag = { id: 'tag:new', label: t('menu.ctx.new-tag') };
  return names.length > 0 ? [...names, { separator: true }, newTag] : [newTag];
}

/** What was chosen there: a new tag to name, or one that all items get, or lose if all have it. */
export function tagChoice(
  id: string,
  vocabulary: readonly string[],
  selected: readonly Tagged[],
): 'new' | TagChange | undefined {
  if (id === 'tag:new') return 'new';
  const place = /^tag:(\d+)$/.exec(id)?.[1];
  const name = place === undefined ? undefined : vocabulary[Number(place)];
  if (name === undefined) return undefined;
  return allHave(selected, name) ? { add: [], remove: [name] } : { add: [name], remove: [] };
}

function allHave(items: readonly Tagged[], tag: string): boolean {
  return items.length > 0 && items.every((item) => hasTag(item, tag));
}
