import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';

export interface FooterLine {
  text: string;
  action?: 'set-up' | 'retry';
}

/** Why agents can't work on this computer just now. While they can, nothing is said. */
export function footerLine({
  state,
  providers,
  connecting,
  connectError,
}: AgentsView): FooterLine | undefined {
  if (state === 'checking') return { text: onThis(t('sidebar.status.checking')) };
  if (state === 'ready') {
    const hasAgent = Object.values(providers ?? {}).some(({ available, paused }) => available || paused);
    return hasAgent ? undefined : { text: t('sidebar.status.needs-setup') };
  }
  const onItsWay = { text: onThis(t('sidebar.status.connecting')) };
  if (state === 'not_set_up' && connecting) return onItsWay;
  if (connectError) return { text: onThis(t('sidebar.status.connect-failed')), action: 'retry' };
  return state === 'not_set_up'
    ? { text: onThis(t('sidebar.status.not-set-up')), action: 'set-up' }
    : onItsWay;
}
