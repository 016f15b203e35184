/*
 * Shows one built-in agent with its state, pause button, usage and, where needed, a login.
 * Availability comes from the status by provider, while limits and usage come from the entry of
 * this computer in the device list. A reached limit takes the place of the usual state line and
 * also keeps the usage block from being told that the agent is connected.
 */
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { AgentLogin } from '../../agents/set-up/agent-login.tsx';
import { needsLogin } from '../../agents/set-up/agent-readiness.ts';
import { formatUntil } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { isConnected } from '../../kit/threads/connected-agents.ts';
import { t } from '../../kit/translator.ts';
import { AgentRow } from './agent-row.tsx';
import { PauseButton } from './pause-button.tsx';
import { isLimited, providerText } from './provider-words.ts';
import { StateLine } from './state-line.tsx';
import { UsageBlock } from './usage-block.tsx';

interface BuiltInAgentRowProps {
  provider: ConversationAgent;
  status: AgentsView;
  /** Its pause or its end is on the way. */
  busy: boolean;
  /**
   * Gets the wanted state, not the present one: pressing the button of a paused agent passes
   * false.
   */
  onPause: (paused: boolean) => void;
}

export function BuiltInAgentRow({ provider, status, busy, onPause }: BuiltInAgentRowProps) {
  const info = status.providers?.[provider];
  // Undefined if this computer isn't listed; the row then has neither usage nor a time for the
  // limit's end.
  const here = status.devices.find(({ deviceId }) => deviceId === status.thisMacId);
  // Judged against the clock at render time, so the end of a limit shows with the next render.
  const limited = isLimited(status, provider, Date.now());
  const connected = isConnected(info);
  // Missing information counts as not paused.
  const paused = info?.paused === true;
  const name = agentProductName(provider);
  // The pause button also stays for a paused agent that isn't available; otherwise there would be
  // no way here to resume it.
  return (
    <AgentRow
      mark={<AgentMark provider={provider} size="lg" />}
      name={name}
      state={
        limited ? (
          <Limited until={here?.limits?.[provider]?.resetsAt} />
        ) : (
          <StateLine tone={connected ? 'success' : undefined}>{providerText(info)}</StateLine>
        )
      }
      control={
        (paused || info?.available) && (
          <PauseButton name={name} paused={paused} busy={busy} onPress={() => onPause(!paused)} />
        )
      }
    >
      <UsageBlock usage={here?.usage?.[provider]} connected={connected && !limited} />
      {needsLogin(info) && <AgentLogin provider={provider} info={info} />}
    </AgentRow>
  );
}

/** An agent whose limit is used up: it goes on by itself later, unlike one that the user has paused. */
function Limited({ until }: { until: number | undefined }) {
  // Without a known end it says just that the limit is reached.
  return (
    <StateLine>
      <Icon name="clock" />{' '}
      {until === undefined ? t('agent.limit.title') : t('agent.limit.back-at', { time: formatUntil(until) })}
    </StateLine>
  );
}
