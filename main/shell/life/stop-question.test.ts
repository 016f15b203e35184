import { expect, test } from 'vitest';
import { createQuestionBox } from './question.ts';
import { createStopQuestion } from './stop-question.ts';

const REASONS = ['Taking notes in Zoom', 'Meeting notes are still being saved'];
const QUIT = {
  message: 'Noriva is still working',
  detail: REASONS.join('\n'),
  buttons: ['Keep Running in Background', 'Stop and Quit'],
};
const UPDATE = {
  message: 'Update and restart Noriva?',
  detail: `${REASONS.join('\n')}\n\nUpdating stops the tasks listed above, then installs the update and reopens Noriva. Saved meeting notes are kept.`,
  buttons: ['Cancel', 'Stop tasks and update'],
};

test.each([
  { platform: 'darwin', updateReady: true, intent: undefined, shown: QUIT, pressed: 0, restart: 'kept' },
  { platform: 'win32', updateReady: false, intent: undefined, shown: QUIT, pressed: 0, restart: 'cancelled' },
  {
    platform: 'win32',
    updateReady: true,
    intent: undefined,
    shown: UPDATE,
    pressed: 0,
    restart: 'cancelled',
  },
  {
    platform: 'win32',
    updateReady: false,
    intent: 'update' as const,
    shown: UPDATE,
    pressed: 1,
    restart: 'kept',
  },
])('on $platform, update ready: $updateReady, for $intent', async (given) => {
  const boxes: object[] = [];
  let restart = 'kept';
  const confirmStop = createStopQuestion({
    platform: given.platform,
    ask: createQuestionBox({
      async showMessageBox(box: object) {
        boxes.push(box);
        return { response: given.pressed, checkboxChecked: false };
      },
    }),
    updateReady: () => given.updateReady,
    cancelRestart() {
      restart = 'cancelled';
    },
  });
  expect(await confirmStop(REASONS, given.intent)).toBe(given.pressed === 1);
  expect(boxes).toEqual([expect.objectContaining({ ...given.shown, defaultId: 0, cancelId: 0 })]);
  expect(restart).toBe(given.restart);
});
