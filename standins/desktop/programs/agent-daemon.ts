/** The agent daemon's card: where its agent works, and the ways in which it can be made to go wrong. */
import {
  DAEMON_LINK,
  DAEMON_ORDERS,
  type DaemonAtWork,
  type DaemonOrder,
} from '../../programs/agent-daemon/card-messages.ts';
import { drawOnDesktop, html } from '../desktop-page/desktop.ts';
import { programLinks } from './links.ts';

let told: DaemonAtWork | null = null;

const daemon = programLinks<DaemonAtWork, DaemonOrder>(DAEMON_LINK, {
  linked() {
    told = null;
  },
  hear(atWork) {
    told = atWork;
  },
});

export const daemonControls = {
  /** None while none runs. */
  agentDaemon: () => (daemon.isRunning() ? told : null),
  orderAgentDaemon: (order: DaemonOrder) => daemon.tell(order),
};

drawOnDesktop('Agent daemon', (onPress) => {
  const atWork = daemonControls.agentDaemon();
  if (!atWork) return [];
  return [
    html`<p>Turns running: ${atWork.turns}. Its agent works only in <code>${atWork.project}</code></p>`,
    ...DAEMON_ORDERS.map((order) => {
      const press = onPress(order, () => daemon.tell(order));
      return html`<button aria-pressed="${String(order === atWork.lastOrder)}" ${press}>${order}</button> `;
    }),
  ];
});
