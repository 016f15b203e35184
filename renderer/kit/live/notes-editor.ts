/**
 * The notes belong to the core, which numbers each version and sends it to every editor, also to the one that made it.
 * By the time an edit comes back the person may have typed on. Merged as somebody else's change it would stand there
 * twice, so the editor remembers what it sent, and merges only what others did.
 */
import type { Schedule, Scheduled } from '../../../main/base/schedule.ts';
import { codePoints, firstCodePoints } from '../../../main/base/values/text.ts';
import { caretThrough, mergeNotes, splice } from '../../../main/live/notes-merge.ts';
import type { MeetingAction } from '../../../main/live/panel/panel-messages.ts';
import { createStore } from '../data/store.ts';

const SEND_AFTER_MS = 100;

export type NotesField = Pick<HTMLTextAreaElement, 'value' | 'selectionStart' | 'selectionEnd'>;

interface NotesEditorDeps {
  send: (edit: Extract<MeetingAction, { type: 'notesEdit' }>) => void;
  schedule: Schedule;
  /** How many characters are taken. */
  most: number;
}

export type NotesEditor = ReturnType<typeof createNotesEditor>;

export function createNotesEditor(deps: NotesEditorDeps) {
  /** The meeting's first notes have come. */
  const ready = createStore(false);
  let field: NotesField = { value: '', selectionStart: 0, selectionEnd: 0 };
  let meetingId: string | undefined;
  let rev = 0;
  let base = '';
  /** What was sent and hasn't come back, with what others have changed since: as the core will make it. */
  let unanswered: string[] = [];
  let pending: Scheduled | undefined;
  /** What came while an input method composes: a change of the field would break off the word. */
  let held: Parameters<typeof take>[] | undefined;
  let composed: Scheduled | undefined;

  function reset(next: string): void {
    pending?.cancel();
    held = undefined;
    meetingId = next;
    rev = 0;
    base = '';
    unanswered = [];
    field.value = '';
    ready.set(false);
  }

  function typed(): void {
    pending?.cancel();
    pending = deps.schedule(send, SEND_AFTER_MS);
  }

  function send(): void {
    pending?.cancel();
    const text = field.value;
    const isLastSent = text === (unanswered.at(-1) ?? base);
    // A text that is the base again must still go out where it takes an earlier edit back.
    if (meetingId === undefined || (text === base && isLastSent)) return;
    // One that is too long is refused, and never comes back.
    if (!isLastSent && text.length <= deps.most) unanswered.push(text);
    deps.send({ type: 'notesEdit', meetingId, baseRev: rev, text });
  }

  function receive(...notes: Parameters<typeof take>): void {
    if (held && notes[0] === meetingId) held.push(notes);
    else take(...notes);
  }

  function compositionStarted(): void {
    composed?.cancel();
    held ??= [];
  }

  /** Only after this event does the page place the caret, by the text that it knows. */
  function compositionEnded(): void {
    composed = deps.schedule(() => {
      const arrived = held ?? [];
      held = undefined;
      for (const notes of arrived) take(...notes);
    }, 0);
  }

  function take(from: string, nextRev: number, text: string): void {
    if (from !== meetingId) reset(from);
    if (nextRev < rev) return;
    // An edit that was sent twice comes back twice: the second time is not the echo of a later one that reads the same.
    const echo = text === base ? -1 : unanswered.indexOf(text);
    if (echo >= 0) unanswered = unanswered.slice(echo + 1);
    else takeChangeOfOthers(text);
    rev = nextRev;
    base = text;
    ready.set(true);
    if (field.value !== text) typed();
  }

  function takeChangeOfOthers(text: string): void {
    unanswered = unanswered.map((sent) => mergeNotes(base, text, sent));
    apply(mergeNotes(base, text, field.value));
  }

  /** The caret stays with the words that it stood by. */
  function apply(next: string): void {
    const old = field.value;
    if (old === next) return;
    const caret = caretThrough(codePoints(old.slice(0, field.selectionStart)), splice(old, next));
    field.value = next;
    field.selectionEnd = firstCodePoints(next, caret).length;
    field.selectionStart = field.selectionEnd;
  }

  return {
    ready,
    /** The text lives in the field itself: a key press draws nothing. */
    attach(element: NotesField | null): void {
      field = element ?? field;
    },
    reset,
    receive,
    typed,
    send,
    compositionStarted,
    compositionEnded,
  };
}
