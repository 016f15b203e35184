/*
 * Speaks two sentences through the dictation key, then stops at the first row of the history,
 * opened far enough to show the text from before the clean-up.
 */
import type { Stop, Visit } from '../stop.ts';

const SPOKEN = [
  'Remind Yuki about the crane inspection on Thursday.',
  'The ferry office um wants the new timetable before Friday, so please send it today.',
];

async function dictate({ application, window }: Visit): Promise<void> {
  const { control } = application;
  for (const [place, words] of SPOKEN.entries()) {
    // Both calls start together, so the words are spoken while the key is held; the key is let go
    // once both have finished.
    await Promise.all([control('say', words), control('holdDictationKey')]);
    await control('releaseDictationKey');
    // Counted from zero: after the second sentence `nth(1)` needs two rows to be there.
    await window.getByRole('grid').getByRole('row').nth(place).waitFor();
  }
}

export const DICTATION_HISTORY: Stop[] = [
  {
    name: 'dictation-cleaned',
    async reach(visit) {
      const { window, t } = visit;
      await window
        .getByRole('navigation')
        .getByRole('button', { name: t('tabs.dictation') })
        .click();
      await dictate(visit);
      await window.getByRole('grid').getByRole('row').first().click();
      await window.getByText(t('dictation.detail.before-clean-up')).waitFor();
      return window;
    },
  },
];
