/**
 * Points at a control for a few seconds, with a note beside it. The screen that holds the control is as a rule only
 * just being opened, so the coach waits for it. One pointer at a time, for the whole page.
 */
import styles from './pointer-coach.module.css';

export type PointerChoice = readonly [selector: string, note: string];

const START_MS = 50;
const RETRY_MS = 100;
/** How long the first choice has before a later one will do, and how long any has. */
const FALLBACK_MS = 1200;
const WAIT_MS = 5000;
/** For the control to be scrolled into place. */
const PLACE_MS = 350;
const SHOW_MS = 7000;
const ROOM_BESIDE = 280;

let current: AbortController | undefined;

export function pointAt(...choices: PointerChoice[]) {
  dismissPointer();
  current = new AbortController();
  const { signal } = current;
  const askedAt = performance.now();

  function look() {
    const waited = performance.now() - askedAt;
    for (const [selector, note] of waited < FALLBACK_MS ? choices.slice(0, 1) : choices) {
      const control = document.querySelector(selector);
      if (control) return show(control, note, signal);
    }
    if (waited < WAIT_MS) after(RETRY_MS, look, signal);
  }
  after(START_MS, look, signal);
}

export function dismissPointer() {
  current?.abort();
  current = undefined;
}

function show(control: Element, text: string, signal: AbortSignal) {
  const note = document.createElement('div');
  note.className = styles.note ?? '';
  note.role = 'status';
  note.textContent = text;
  document.body.append(note);
  control.scrollIntoView({ block: 'center', behavior: 'smooth' });
  control.toggleAttribute('data-pointed-at', true);
  signal.addEventListener('abort', () => {
    note.remove();
    control.toggleAttribute('data-pointed-at', false);
  });

  after(PLACE_MS, () => place(note, control.getBoundingClientRect()), signal);
  after(SHOW_MS, dismissPointer, signal);
  for (const name of ['mousedown', 'keydown'])
    window.addEventListener(name, dismissPointer, { capture: true, signal });
}

function place(note: HTMLElement, { left, right, top, bottom, height }: DOMRect) {
  const isBeside = window.innerWidth - right > ROOM_BESIDE;
  const under = Math.max(12, Math.min(left, window.innerWidth - note.offsetWidth - 12));
  note.style.left = `${isBeside ? right + 12 : under}px`;
  const level = isBeside ? top + (height - note.offsetHeight) / 2 : bottom + 10;
  note.style.top = `${Math.max(12, Math.min(level, window.innerHeight - note.offsetHeight - 12))}px`;
  note.toggleAttribute('data-placed', true);
}

function after(ms: number, act: () => void, signal: AbortSignal) {
  const timer = setTimeout(act, ms);
  signal.addEventListener('abort', () => clearTimeout(timer));
}
