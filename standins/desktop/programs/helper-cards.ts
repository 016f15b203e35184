/** What a person needs on the desktop page to try dictation, and meetings on a Mac. */
import type { FieldKind, Pill, PillButton } from '../../programs/helper-link.ts';
import { drawOnDesktop, html, type Markup, type OnPress } from '../desktop-page/desktop.ts';
import { computer, helperControls as controls, helperRun } from './helper.ts';

const FIELDS: [FieldKind, string][] = [
  ['plain', 'Message'],
  ['secure', 'Password'],
  ['readOnly', 'Read-only'],
];

/**
 * Leaving `isPressed` out gives a plain button without `aria-pressed`; passing false still marks
 * it as a toggle, one that is off.
 */
function button(onPress: OnPress, name: string, act: () => unknown, isPressed?: boolean): Markup {
  const pressed = isPressed === undefined ? '' : html`aria-pressed="${String(isPressed)}"`;
  return html`<button ${pressed} ${onPress(name, act)}>${name}</button>`;
}

// Both held flags live in `computer`, not in the run, so they outlast a crash of the helper. Each
// picks what the next press does: while the key is held, the same button releases it.
drawOnDesktop('Dictation', (onPress) => {
  const run = helperRun();
  if (!run) return [];
  const { isKeyHeld, isRingHeld } = computer;
  const keys = [
    button(
      onPress,
      'Hold the key',
      isKeyHeld ? controls.releaseDictationKey : controls.holdDictationKey,
      isKeyHeld,
    ),
    button(onPress, 'Hands-free key', controls.pressToggleKey),
    button(onPress, 'Escape', controls.pressEscape),
  ];
  // A new run starts empty, so the keys and the ring appear only once the helper has reported
  // them.
  return [
    ...(run.watchesKeys ? keys : [html`<p>No key is watched.</p>`]),
    ...(run.hasRing
      ? [button(onPress, 'Hold the ring', isRingHeld ? controls.releaseRing : controls.pressRing, isRingHeld)]
      : []),
    button(onPress, 'Crash the helper', controls.crashHelper),
  ];
});

// Needs no helper. `focusNoriva` also sets the field to `plain`, so without the check of
// `isInNoriva` both "Message" and "In Noriva instead" would look pressed.
drawOnDesktop('Another application', (onPress) => [
  html`<textarea readonly rows="3" aria-label="Pasted text">${computer.text}</textarea>`,
  ...FIELDS.map(([field, name]) =>
    button(onPress, name, () => controls.focusField(field), !computer.isInNoriva && computer.field === field),
  ),
  button(onPress, 'In Noriva instead', controls.focusNoriva, computer.isInNoriva),
  button(onPress, 'Clear', controls.clearField),
]);

// `pressPill` waits for an offer before it sends `accept` or `decline`, and for a meeting before
// the others, so each button is drawn only in the state that it needs.
drawOnDesktop('Meeting pill', (onPress) => {
  const { offer, meeting, lines, notes, outcome }: Pill = helperRun()?.pill ?? { lines: [], notes: '' };
  const press = (name: string, which: PillButton) => button(onPress, name, () => controls.pressPill(which));
  if (offer)
    return [html`<p>Take notes in ${offer}?</p>`, press('Take notes', 'accept'), press('Not now', 'decline')];
  if (!meeting) return outcome === 'ready' ? [html`<p>The notes are written.</p>`] : [];
  // Of six lines the last four are shown, then the notes; the filter drops notes that are still
  // empty.
  return [
    html`<h2>Taking notes in ${meeting.appName}</h2>`,
    ...[...lines.slice(-4), notes].filter(Boolean).map((line) => html`<p>${line}</p>`),
    meeting.paused ? press('Resume', 'resume') : press('Pause', 'pause'),
    press('Stop', 'end'),
    press('Discard', 'discard'),
    button(onPress, 'Show', () => controls.actInPanel({ type: 'openNoriva', tab: 'transcript' })),
  ];
});
