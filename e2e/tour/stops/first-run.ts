/*
 * Brings a signed-out window to a chosen step of the first run. `reachStep` signs in if the window
 * is still at the sign-in, or else goes on from the step it finds, so a stop works alone as well
 * as after another. It moves forwards and has no way back, so the stops stand in the order of the
 * steps.
 */
import { JONAS } from '../../person.ts';
import type { Stop, Visit } from '../stop.ts';
import { enterCode } from '../walk.ts';

const STEPS = ['first-run.intro-title', 'ui.meeting-title', 'first-run.agents-title'] as const;

/** From the sign-in, or from an earlier step. */
async function reachStep(visit: Visit, wanted: number): Promise<void> {
  const { window, services, t } = visit;
  const skip = window.getByRole('button', { name: t('first-run.skip') });
  // Either one may come up. Without this wait the check below could look too early and take a
  // loading window for the sign-in.
  await skip.or(window.getByLabel(t('sign-in.email'))).waitFor();
  if (!(await skip.isVisible())) {
    // Replaced before the code is entered, so that the sign-in meets the account with these
    // settings.
    services.accountOf('user_jonas').settings = { extras: {} };
    await enterCode(visit, JONAS);
    await skip.waitFor();
  }
  const headings = STEPS.map((title) => window.getByRole('heading', { name: t(title) }));
  for (const [place, heading] of headings.slice(0, wanted).entries()) {
    // With `wanted` 2 and the window at step 1, place 0 is passed over and place 1 is continued to
    // the agents.
    if (!(await heading.isVisible())) continue;
    await window.getByRole('button', { name: t('first-run.continue') }).click();
    await headings[place + 1]?.waitFor();
  }
}

function step(name: string, place: number, then?: (visit: Visit) => Promise<unknown>): Stop {
  return {
    name: `first-run-${name}`,
    signedOut: true,
    async reach(visit) {
      await reachStep(visit, place);
      await then?.(visit);
      return visit.window;
    },
  };
}

export const FIRST_RUN: Stop[] = [
  step('intro', 0),
  step('meetings', 1),
  {
    ...step('languages', 1, ({ window, t }) =>
      window.getByRole('button', { name: t('settings.transcript-choice.see-which') }).click(),
    ),
    // The list of languages has to go before the next stop can press the button to continue.
    leave: ({ window }) => window.keyboard.press('Escape'),
  },
  step('agents', 2, ({ window, t }) => window.getByText(t('first-run.folders-noriva')).waitFor()),
];
