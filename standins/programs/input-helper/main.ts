/** In place of NorivaInput.exe: the keys, the focus and the field are those of the desktop page. */
import { linkHelper, OTHER_APPLICATION, readCommands, surroundings, write } from '../helper-link.ts';

/**
 * Answers commands from standard input with JSON lines, taking the focused field from the
 * surroundings that the desktop page last sent. Key events pass through while watching is on.
 */
type Command =
  | { type: 'keys'; enabled: boolean }
  | { type: 'focus'; requestId: string }
  | { type: 'paste'; requestId: string; element: string; text: string };

let watching = false;

const tell = linkHelper((message) => {
  if (message.type === 'key' && watching) write({ ...message, t: performance.now() });
});

readCommands((command: Command) => {
  const { field } = surroundings;
  if (command.type === 'keys') {
    watching = command.enabled;
    tell({ type: 'watching', keys: watching });
  } else if (command.type === 'focus') {
    const kind = { editable: field !== 'readOnly', secure: field === 'secure' };
    write({ ...command, app: OTHER_APPLICATION, element: field, ...kind });
  } else {
    // The element is the field kind given in the focus answer. Focus at "plain" and paste at
    // "secure" gives focus_changed; "secure" both times gives failed.
    const reason = command.element !== field ? 'focus_changed' : field !== 'plain' ? 'failed' : undefined;
    if (!reason) tell({ type: 'type', text: command.text });
    write({ type: 'pasted', requestId: command.requestId, ok: !reason, reason, restored: true });
  }
});
