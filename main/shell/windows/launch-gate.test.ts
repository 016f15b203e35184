import { expect, test } from 'vitest';
import { createLaunchGate } from './launch-gate.ts';

test('what is to be shown during the launch is shown after it, in its order, and from then on at once', () => {
  const gate = createLaunchGate();
  const shown: string[] = [];
  const show = gate.after((place: string) => shown.push(place));
  show('second start');
  show('tray');
  shown.push('restored');
  gate.open();
  show('shortcut');
  expect(shown).toEqual(['restored', 'second start', 'tray', 'shortcut']);
});
