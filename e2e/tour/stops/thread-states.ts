import { recordOf, type StoredRecord } from '../../../main/base/values/stored-values.ts';
import { namedId } from '../../../standins/services/accounts/named-id.ts';
import { changeExtras } from '../../../standins/services/back-end/account/settings.ts';
import { startConversation } from '../../../standins/services/back-end/agents/agent-conversations.ts';
import { changeComputer } from '../../../standins/services/back-end/agents/computers.ts';
import { changeState } from '../../../standins/services/back-end/sessions/sessions.ts';
import { computerConnected, once, shareExampleProject } from '../../agents/example-project.ts';
import { phoneOf } from '../../phone.ts';
import { askForPlan } from '../../work/planning.ts';
import type { Stop, Visit } from '../stop.ts';
import { closeLayer, open } from './around-a-thread.ts';

const MIKA = 'user_mika';
const MINUTE_MS = 60_000;

const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

/** As a thread's computer would report it. */
function report({ services }: Visit, sessionId: string, facts: StoredRecord) {
  services.visit(MIKA, (asked) => {
    const { agent } = asked.account.sessions.find(({ id }) => id === sessionId)?.state ?? {};
    changeState(asked, sessionId, { agent: { ...recordOf(agent), ...facts } });
  });
}

function setMacBookOnline({ services }: Visit, online: boolean) {
  services.visit(MIKA, (asked) => changeComputer(asked, 'device-macbook', { online }));
}

function inTheBackground(): StoredRecord {
  const task = (kind: string, label: string) => ({ taskId: label, kind, label });
  return {
    background: [
      { ...task('shell', 'npm run dev'), state: 'unconfirmed', startedAt: minutesAgo(61) },
      { ...task('subagent', 'Try the export in each harbour'), state: 'running', startedAt: minutesAgo(3) },
    ],
    backgroundEnds: [{ ...task('shell', 'npm run build'), outcome: 'failed', endedAt: minutesAgo(20) }],
  };
}

const goTo = ({ window }: Visit, name: string) =>
  window.getByRole('navigation').getByRole('button', { name }).first().click();

export const THREAD_STATES: Stop[] = [
  {
    name: 'thread-state-folder-needed',
    async reach(visit) {
      const { window, services, t } = visit;
      await computerConnected(window);
      services.disturb('POST /agents/desktop/conversations', {
        status: 409,
        detail: { code: 'workspace_required' },
      });
      await goTo(visit, t('sidebar.new-thread'));
      const name = t('sidebar.new-agent', { agent: 'Claude' });
      await window.getByRole('menuitem', { name }).first().click();
      await window.getByText(t('agents.folder.use')).waitFor();
      return window;
    },
    async leave({ window, t }) {
      await window.getByText(t('agents.folder.use')).click();
      await window.getByRole('region', { name: t('agent.conversation-with', { agent: 'Claude' }) }).waitFor();
    },
  },
  {
    name: 'thread-state-in-own-app',
    async reach(visit) {
      const { window, t } = visit;
      const nativeTurn = {
        user: 'Add the harbour’s name',
        at: minutesAgo(1),
        until: Date.now() + 9 * MINUTE_MS,
      };
      report(visit, namedId('csv export'), { nativeTurn, ...inTheBackground() });
      const main = await open(visit, 'Export bookings as CSV', nativeTurn.user);
      await main.getByRole('button', { name: t('agent.background.line', { count: 2 }) }).click();
      await main.getByText(t('agent.background.unconfirmed')).waitFor();
      return window;
    },
    leave: closeLayer,
  },
  {
    name: 'thread-state-background-offline',
    async reach(visit) {
      const { window, t } = visit;
      report(visit, namedId('slow tests'), inTheBackground());
      const main = await open(visit, 'Why the tests take nine minutes', '148 times');
      await main.getByRole('button', { name: t('agent.background.line', { count: 2 }) }).click();
      setMacBookOnline(visit, false);
      await main.getByRole('dialog').getByText('MacBook Pro').first().waitFor();
      return window;
    },
    leave(visit) {
      setMacBookOnline(visit, true);
      report(visit, namedId('slow tests'), { background: [], backgroundEnds: [] });
      return visit.window.getByRole('dialog').waitFor({ state: 'detached' });
    },
  },
  {
    name: 'thread-state-brief-of-the-agent',
    async reach(visit) {
      const { window, t } = visit;
      await shareExampleProject(visit);
      const main = await open(visit, 'Release notes for 2.4', '2.4');
      await main.getByRole('textbox').fill('Ask Claude to run the tests');
      await window.keyboard.press('Enter');
      await main.getByText('Claude is on it').waitFor();
      await main.getByRole('button', { name: 'run the tests' }).last().click();
      await window.getByRole('button', { name: t('agent.open-middle') }).click();
      await main.getByRole('heading', { name: 'run the tests' }).waitFor();
      await main.getByRole('button', { name: t('agent.turn.allow-once') }).click();
      await main.getByText('It ran without a fault.').waitFor();
      await main.locator('[data-user-turn] [aria-haspopup="dialog"]').click();
      await main.getByRole('button', { name: t('work.brief.words') }).click();
      await main.getByText('Delete nothing.').waitFor();
      return window;
    },
    leave: closeLayer,
  },
  {
    name: 'thread-state-failed-step',
    async reach(visit) {
      const { window, t } = visit;
      await shareExampleProject(visit);
      const main = window.getByRole('main');
      await goTo(visit, t('sidebar.main-chat'));
      await main.getByRole('heading', { name: t('chat.main-chat') }).waitFor();
      const plan = await askForPlan(window, ['Build it and go wrong', 'Merge it']);
      await plan.getByRole('button', { name: t('proposals.draft.send'), exact: true }).click();
      const tray = window.getByRole('region', { name: t('work.tray.label') });
      await tray.getByText(t('proposals.draft.state-failed')).waitFor();
      await tray.getByRole('button', { name: 'Build it and go wrong' }).first().click();
      await window.getByRole('button', { name: t('agent.open-middle') }).click();
      await main.getByRole('heading', { name: 'Build it and go wrong' }).waitFor();
      await main
        .getByRole('button', { name: t('agent.more'), exact: true })
        .first()
        .click();
      await main
        .getByRole('menuitem', { name: t('proposals.draft.change-to', { agent: 'Codex' }) })
        .waitFor();
      return window;
    },
    async leave({ window, services, t }) {
      await window
        .getByRole('menuitem', { name: t('proposals.draft.change-to', { agent: 'Codex' }) })
        .click();
      await once(() => services.accountOf(MIKA).plans.at(-1)?.steps[0]?.provider === 'codex');
    },
  },
  {
    name: 'thread-state-tray-and-return',
    async reach(visit) {
      const { window, services, t } = visit;
      const parent = namedId('slow tests');
      const phone = phoneOf(services);
      const main = await open(visit, 'Export bookings as CSV', 'CSV');
      const ownRow = window.getByRole('navigation').getByText('Why the tests take nine minutes');
      await ownRow.waitFor();
      await phone.setMainChat(parent);
      await ownRow.waitFor({ state: 'detached' });
      for (const title of ['Make the harbour once', 'Use a clock in the payment tests']) {
        const { id } = services.visit(MIKA, (asked) =>
          startConversation(asked, { provider: 'codex', deviceId: 'device-mini', title, parent }),
        );
        await phone.sendAgentMessage(id, { clientMessageId: title, text: title });
      }
      await leaveLying(visit, namedId('csv export'));
      await main.getByRole('status', { name: t('chat.idle-return.label') }).waitFor();
      await main.getByRole('button', { name: 'Make the harbour once' }).first().waitFor();
      return window;
    },
    leave: ({ window, t }) =>
      window
        .getByRole('status')
        .getByRole('button', { name: t('chat.idle-return.dismiss') })
        .click(),
  },
  {
    name: 'thread-state-install-command',
    async reach(visit) {
      const { window, t } = visit;
      const project = await shareExampleProject(visit);
      await project.openThread('A second opinion', 'Please uninstall yourself', 'acp:antigravity');
      await window.getByRole('button', { name: t('agents.copy-command') }).click();
      await window.getByRole('button', { name: t('agents.command-copied') }).waitFor();
      return window;
    },
  },
  {
    name: 'thread-state-signing-in',
    async reach(visit) {
      const { window, t } = visit;
      const name = 'Claude Code';
      const project = await shareExampleProject(visit);
      await project.openThread('Neap tides', 'Please sign yourself out');
      await window.getByRole('button', { name: t('agents.sign-in-name', { name }) }).click();
      await window.getByText(t('agents.finish-sign-in', { name })).waitFor();
      return window;
    },
    leave: ({ window, t }) => window.getByRole('button', { name: t('common.cancel') }).click(),
  },
  {
    name: 'thread-state-set-up',
    async reach({ window, t }) {
      await computerConnected(window);
      await window.evaluate(() => globalThis.window.noriva.agents.removeThisMac());
      await window
        .getByRole('navigation')
        .getByRole('button', { name: t('sidebar.set-up'), exact: true })
        .last()
        .click();
      await window.getByRole('dialog').waitFor();
      return window;
    },
  },
];

/** The back end lets the current conversation lapse, as it does when nobody has used it for a while. */
async function leaveLying({ services }: Visit, sessionId: string) {
  const ringTarget = await once(() => {
    const held = recordOf(services.accountOf(MIKA).settings.extras.ringTarget);
    return recordOf(held.target).sessionId === sessionId ? held : undefined;
  });
  const lapsed = { ...ringTarget, version: Number(ringTarget.version) + 1, expiresAt: minutesAgo(1) };
  services.visit(MIKA, (asked) => changeExtras(asked, { ringTarget: lapsed }));
}
