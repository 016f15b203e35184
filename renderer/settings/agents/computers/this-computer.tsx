/*
 * Shows how this computer stands with the account and offers to connect it. The button appears
 * only while it is not set up, and a status text replaces it once connecting has begun.
 */
import type { AgentsView } from '../../../../main/agents/computer/agents-status.ts';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { t } from '../../../kit/translator.ts';
import { Row, RowButton } from '../../rows/row.tsx';
import { StateLine } from '../state-line.tsx';

/**
 * Needs an entry for each state that can arrive, as the row looks its text up without a fallback.
 * The texts are translated once, when the module loads.
 */
const STANDINGS = {
  ready: t('agents.online'),
  not_running: t('agents.not-connected-now'),
  checking: t('agents.checking'),
  not_set_up: t('agents.not-connected'),
};

interface ThisComputerProps {
  status: Pick<AgentsView, 'state' | 'connecting'>;
  /**
   * Without a name the title falls back to a general wording for this device.
   */
  name?: string;
  onSetUp: () => void;
}

/** Whether this computer is one of the account's. While it is being connected, nobody can begin that again. */
export function ThisComputer({ status: { state, connecting }, name, onSetUp }: ThisComputerProps) {
  return (
    <Row
      title={name ?? onThis(t('agents.this-mac'))}
      detail={<StateLine tone={state === 'ready' ? 'success' : undefined}>{STANDINGS[state]}</StateLine>}
    >
      {state === 'not_set_up' &&
        (connecting ? (
          <small role="status">{onThis(t('agents.connecting'))}</small>
        ) : (
          <RowButton onClick={onSetUp}>{onThis(t('agents.connect'))}</RowButton>
        ))}
    </Row>
  );
}
