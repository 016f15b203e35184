/** The scripted agent's project, shared on this computer, and threads in it. */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import type { Services } from '../../standins/services/services.ts';
import { phoneOf } from '../phone.ts';

const LOOK_AGAIN_MS = 100;

interface AtComputer {
  application: RunningApplication;
  window: Page;
  services: Services;
}

/** Answers once the back end knows of it. Sharing it again changes nothing. */
export async function shareExampleProject({ application, window, services }: AtComputer) {
  await computerConnected(window);
  const { project: path } = await once(async () => (await application.control('agentDaemon')) ?? undefined);
  const place = () => {
    const { deviceId, workspaces } =
      services.accountOf('user_mika').computers.find(({ tokenHash }) => tokenHash) ?? {};
    const workspaceId = workspaces?.find(({ label }) => label === 'tide-tables')?.id;
    return deviceId && workspaceId ? { deviceId, workspaceId } : undefined;
  };
  if (!place()) {
    const sharing = window.evaluate(() => globalThis.window.noriva.agents.addFolder());
    await application.desktop.getByLabel('Paths, one a line').fill(path);
    await application.desktop.getByRole('dialog').getByRole('button').first().click();
    await sharing;
  }
  const where = await once(place);
  const phone = phoneOf(services);

  return {
    path,
    toDo: () => readFileSync(join(path, 'docs/TODO.md'), 'utf8'),
    /** Begins a thread from the phone, and opens it in the window. */
    async openThread(title: string, first: string, provider = 'claude') {
      const { sessionId } = await phone.createAgentConversation({ provider, title, ...where });
      const say = (text: string) =>
        phone.sendAgentMessage(sessionId, { clientMessageId: randomUUID(), text });
      await say(first);
      await window.getByRole('navigation').getByText(title, { exact: true }).first().click();
      await window.getByRole('main').getByText(first, { exact: true }).first().waitFor();
      return { sessionId, say };
    },
  };
}

export function computerConnected(window: Page) {
  return once(async () => {
    const { state } = await window.evaluate(() => globalThis.window.noriva.agents.getStatus());
    return state === 'ready';
  });
}

/** The tour runs outside any test, and so without `expect.poll`. */
export async function once<Found>(
  look: () => Found | undefined | Promise<Found | undefined>,
): Promise<Found> {
  for (let tries = 0; tries < 600; tries++) {
    const found = await look();
    if (found) return found;
    await setTimeout(LOOK_AGAIN_MS);
  }
  throw new Error('What was waited for never came.');
}
