import { expect, test } from 'vitest';
import { createMicrophoneExplainer } from './microphone-explainer.ts';

function explainer() {
  const told: string[] = [];
  let explained = false;
  const made = createMicrophoneExplainer({
    isUndecided: () => true,
    askSystem: async () => told.push('system'),
    preferences: { explained: () => explained, setExplained: () => (explained = true) },
    inMeeting: () => false,
    startHeld: (bundleId) => told.push(bundleId),
    startMeetingNotes: () => told.push('by hand'),
    changed: () => undefined,
    showMainWindow: () => undefined,
  });
  return { ...made, told };
}

test.each([
  ['a call', 'zoom', 'teams', true, ['system', 'zoom']],
  ['notes started by hand', null, 'zoom', true, ['system', 'by hand']],
  ['a call that ended meanwhile', 'zoom', 'zoom', true, ['system']],
  ['a person who declines', 'zoom', 'teams', false, []],
])('after the explanation for %s', async (_, held, ended, proceed, then) => {
  const { explain, permissionNeeded, heldCallEnded, answerExplainer, told } = explainer();
  permissionNeeded(held);
  heldCallEnded(ended);
  expect(explain()).toBe(2);
  await answerExplainer(proceed);
  expect([told, explain()]).toEqual([then, undefined]);
  permissionNeeded('zoom');
  expect(explain()).toBe(3);
});
