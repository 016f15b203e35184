/** Asks the product AI for a plan, whose steps the scripted agent of this computer will do. */
import type { Locator, Page } from 'playwright-core';
import type { AgentsStatus } from '../../main/agents/computer/agents-status.ts';
import type { Services } from '../../standins/services/services.ts';

/**
 * The words of the steps are the agent's cues, which it follows once its example project is shared. Answers the plan's
 * card, which is the newest of the chat.
 */
export async function askForPlan(window: Page, steps: string[]): Promise<Locator> {
  const main = window.getByRole('main');
  const field = main.getByRole('textbox').last();
  await field.click();
  await window.keyboard.insertText(`Plan to ${steps.join(', then ')}`);
  await field.press('Enter');
  const card = main.locator('[id^="plan-card-"], [id^="handoff-ask-"]').filter({ hasText: steps[0] });
  return main.locator(`#${await card.last().getAttribute('id')}`);
}

/** The newest plan's last step will wait for the user once its turn has come. */
export function holdLastStep(services: Services, reason: string) {
  const step = services.accountOf('user_mika').plans.at(-1)?.steps.at(-1);
  if (step) step.held = reason;
}

/** Until this computer has connected itself and shares a folder, work would go to another one. */
export function computerReady(window: Page): Promise<void> {
  return window.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const { agents } = globalThis.window.noriva;
        const look = ({ state, devices, thisMacId }: AgentsStatus) => {
          const here = devices.find(({ deviceId }) => deviceId === thisMacId);
          if (state === 'ready' && here?.workspaces?.length) resolve();
        };
        agents.onStatusChange(look);
        agents.getStatus().then(look);
      }),
  );
}
