/** The keys, the microphone, the focus and the paste. */
import type { PasteFailure } from '../../../main/dictation/helper-events.ts';
import { createKeyDecider } from '../../../main/dictation/windows/key-decider.ts';
import { type FieldKind, OTHER_APPLICATION, surroundings, write } from '../helper-link.ts';
import { captureDictation } from './microphone.ts';
import type { Part, Tell } from './part.ts';

/** Whatever keys the person chose, the desktop page presses these two for them. */
const TOGGLE = { kind: 'modifier', which: 'rightOption' } as const;
const HOLD = { kind: 'modifier', which: 'rightControl' } as const;

export function createDictation(tell: Tell): Part {
  const keys = createKeyDecider();
  // The kind of field seen at each focus query, by request id, for whyNot to compare with the
  // field at the time of pasting.
  const targets = new Map<string, FieldKind>();
  let capture: { id: string; stop: () => void } | undefined;
  let lastPermissions = '';

  function start(id: string): void {
    // An earlier capture ends first, so at most one runs, and it ends even if the microphone turns
    // out not to be granted.
    stop();
    if (surroundings.microphone === 'granted') capture = { id, stop: captureDictation(id) };
    else write({ type: 'dictationCapture', id, state: 'failed', error: 'permission_denied' });
  }

  function stop(): void {
    capture?.stop();
    capture = undefined;
  }

  function tellFocus(requestId: string): void {
    const { field } = surroundings;
    const secure = field === 'secure';
    targets.set(requestId, field);
    const editable = field !== 'readOnly';
    write({ type: 'focus', requestId, app: OTHER_APPLICATION, editable, secure, secureInput: secure });
  }

  // Serves both paste and pressReturn, which sends a line break as its text, so both pass the same
  // checks. The page hears of it when nothing stands in the way; the result is written either way.
  function type(requestId: string, text: string, target: string | undefined): void {
    const reason = whyNot(target);
    if (!reason) tell({ type: 'type', text });
    write({ type: 'pasteResult', requestId, ok: !reason, reason, restored: true });
  }

  function whyNot(target: string | undefined): PasteFailure | undefined {
    const { field, accessibility } = surroundings;
    if (accessibility !== 'granted') return 'no_accessibility';
    if (field !== 'plain') return field === 'secure' ? 'secure' : 'not_editable';
    // Without a target there is nothing to compare. A query at "secure" followed by a paste at
    // "plain" gives focus_changed, and so does a target that was never queried, as its lookup is
    // undefined.
    return target === undefined || targets.get(target) === field ? undefined : 'focus_changed';
  }

  function tellPermissions(): void {
    const { microphone, accessibility } = surroundings;
    // Remembers what was last told, so that hear can skip surroundings in which neither permission
    // changed.
    lastPermissions = microphone + accessibility;
    write({ type: 'permissions', microphone, accessibility, inputMonitoring: 'granted' });
  }

  return {
    obey(command) {
      switch (command.type) {
        case 'dictationKeys':
          keys.configure(command.toggle && TOGGLE, command.hold && HOLD);
          return tell({ type: 'watching', keys: command.enabled });
        case 'dictationActive':
          return keys.setActive(command.active);
        case 'dictationStart':
          return start(command.id);
        case 'dictationStop':
          // A late stop that names an earlier capture must not end the one running now.
          return capture?.id === command.id && stop();
        case 'focusQuery':
          return tellFocus(command.requestId);
        case 'paste':
          return type(command.requestId, command.text, command.target);
        case 'pressReturn':
          return type(command.requestId, '\n', command.target);
        case 'watchReturnGuard':
          return write({ type: 'returnGuard', requestId: command.requestId, state: 'armed' });
        case 'copy':
          return tell(command);
        case 'permissions':
          return tellPermissions();
        case 'requestPermission':
          // An undecided microphone is put to the person on the page, and the outcome comes back
          // later as surroundings. In other cases the present state is written at once.
          return command.which === 'microphone' && surroundings.microphone === 'notDetermined'
            ? tell({ type: 'askMicrophone' })
            : tellPermissions();
      }
    },
    hear(message) {
      const t = performance.now();
      if (message.type === 'key') {
        // One key event can yield several actions, and they share the time that the decider was
        // given.
        for (const action of keys.process({ ...message, t })) write({ type: 'dictationKey', action, t });
      } else if (
        message.type === 'surroundings' &&
        lastPermissions !== message.microphone + message.accessibility
      ) {
        // The link has already copied the message into surroundings, so this writes the new
        // values.
        tellPermissions();
      }
    },
  };
}
