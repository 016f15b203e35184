/*
 * Shows one agent that was added by its command, with its state, its command line and its usage.
 * The agent's name is first turned into a provider id, from which both the mark and the shown name
 * follow. The availability is used twice: State puts it into words, and UsageBlock learns from it
 * whether missing usage deserves a note.
 */
import type { AcpAgent } from '../../../../main/agents/acp/acp-agent.ts';
import type { AgentAvailability } from '../../../../main/agents/computer/agent-availability.ts';
import type { AgentUsage } from '../../../../main/agents/computer/agents-status.ts';
import { providerName } from '../../../../main/conversation/threads/agent-providers.ts';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { isConnected } from '../../../kit/threads/connected-agents.ts';
import { t } from '../../../kit/translator.ts';
import { RowMenu } from '../../rows/row-menu.tsx';
import { AgentRow } from '../agent-row.tsx';
import { StateLine } from '../state-line.tsx';
import { UsageBlock } from '../usage-block.tsx';
import styles from './acp-row.module.css';
import { acpProvider, commandLine } from './acp-words.ts';

interface AcpRowProps {
  agent: AcpAgent;
  /** As this computer reports it, once it does. */
  availability: AgentAvailability | undefined;
  usage: AgentUsage | undefined;
  onRemove: () => void;
}

export function AcpRow({ agent, availability, usage, onRemove }: AcpRowProps) {
  // The stored name has no prefix: "own" becomes "acp:own" here.
  const provider = acpProvider(agent.name);
  const name = providerName(provider);
  // For reading only, never to be run: the command npx with the arguments "my agent" and --acp
  // reads npx "my agent" --acp.
  const line = commandLine(agent);
  return (
    <AgentRow
      mark={<AgentMark provider={provider} size="lg" />}
      name={name}
      state={
        <>
          <State availability={availability} />
          <code className={styles.command} title={line}>
            {line}
          </code>
        </>
      }
      control={<RowMenu label={name} removeLabel={t('agents.acp.remove')} onRemove={onRemove} />}
    >
      <UsageBlock usage={usage} connected={isConnected(availability)} />
    </AgentRow>
  );
}

/**
 * The order matters: no report yet means still checking, and must not read as not installed. Only
 * a report that says unavailable gets the warning, with its own reason where it has one.
 */
function State({ availability }: Pick<AcpRowProps, 'availability'>) {
  if (!availability) return <StateLine>{t('agents.checking')}</StateLine>;
  if (availability.available) return <StateLine tone="success">{t('agents.acp.ready')}</StateLine>;
  return (
    <StateLine tone="warning">{onThis(availability.reason ?? t('agents.provider.not-installed'))}</StateLine>
  );
}
