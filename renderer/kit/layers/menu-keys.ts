/**
 * How a menu is used, as on every desktop: one choice at a time is lit, by the pointer or by the arrows, Home, End
 * and the letters that a choice begins with. Return and Space are the choices' own, since each is a button.
 */
const CHOICES = ':is([role^="menuitem"], [role="option"], [role="radio"], [data-choice]):not(:disabled)';

/** Tab leaves a menu. */
export function pressInMenu(menu: HTMLElement, event: KeyboardEvent, leave: () => void) {
  if (event.key !== 'Tab' || isTaken(event)) return pressAmongChoices(menu, event);
  event.preventDefault();
  leave();
}

/** A search field may stand before the choices. Up and down lead out of it, and Return takes what was searched. */
export function pressAmongChoices(place: HTMLElement, event: KeyboardEvent, takeFound?: () => void) {
  if (isTaken(event)) return;
  if (isField(event.target) && event.key === 'Enter' && takeFound) {
    event.preventDefault();
    if (!event.repeat) takeFound();
    return;
  }
  if (isField(event.target) && !['ArrowUp', 'ArrowDown'].includes(event.key)) return;
  const choices = [...place.querySelectorAll<HTMLElement>(CHOICES)];
  const lit = document.activeElement instanceof HTMLElement ? choices.indexOf(document.activeElement) : -1;
  const words = choices.map((choice) => choice.textContent);
  const next = nextChoice(words, lit, event, lettersBefore(event));
  if (next === undefined) return;
  event.preventDefault();
  choices[next]?.focus();
}

export function pointInMenu({ target }: PointerEvent) {
  const choice = target instanceof Element && target.closest<HTMLElement>(CHOICES);
  if (choice && choice !== document.activeElement && !isField(document.activeElement))
    choice.focus({ preventScroll: true });
}

export function firstChoice(menu: HTMLElement): HTMLElement | null {
  return menu.querySelector<HTMLElement>(CHOICES);
}

/** What Return takes behind a search: the one with the very name that was typed, or else the first that is found. */
export function meantChoice<Choice>(
  found: readonly Choice[],
  search: string,
  nameOf: (choice: Choice) => string,
): Choice | undefined {
  const sought = search.trim().toLocaleLowerCase();
  if (sought === '') return undefined;
  return found.find((choice) => nameOf(choice).toLocaleLowerCase() === sought) ?? found[0];
}

function isTaken({ defaultPrevented, isComposing }: KeyboardEvent): boolean {
  return defaultPrevented || isComposing;
}

function isField(element: EventTarget | null): boolean {
  return element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
}

/** Letters that follow each other so fast are the beginning of one word. */
const SAME_WORD_MS = 700;
let typed = { letters: '', at: Number.NEGATIVE_INFINITY };

function lettersBefore({ key, timeStamp }: KeyboardEvent): string {
  const letters = timeStamp - typed.at < SAME_WORD_MS ? typed.letters : '';
  typed = { letters: [...key].length === 1 ? letters + key : '', at: timeStamp };
  return letters;
}

/** The place of the choice that a key leads to from the lit one, which is -1 while there is none. */
export function nextChoice(
  choices: readonly string[],
  lit: number,
  { key, ctrlKey, metaKey, altKey }: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>,
  before = '',
): number | undefined {
  const last = choices.length - 1;
  if (last < 0) return undefined;
  if (key === 'ArrowDown') return lit === last ? 0 : lit + 1;
  if (key === 'ArrowUp') return lit <= 0 ? last : lit - 1;
  if (key === 'Home') return 0;
  if (key === 'End') return last;
  if ([...key].length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return undefined;
  const inTurn = choices.map((_, step) => (lit + 1 + step) % choices.length);
  const begunWith = (letters: string) => (place: number) =>
    choices[place]?.trim().toLocaleLowerCase().startsWith(letters.toLocaleLowerCase());
  const word = before === '' ? undefined : [lit, ...inTurn].find(begunWith(before + key));
  return word ?? inTurn.find(begunWith(key));
}
