import { GROUP_CHAT, TOVRA_GADGET } from '../../../main/account/feature-flags.ts';
import type { AgentAvailability } from '../../../main/agents/computer/agent-availability.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { AgentLogin } from '../../agents/set-up/agent-login.tsx';
import { needsLogin } from '../../agents/set-up/agent-readiness.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Dot } from '../../kit/feedback/dot.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { isConnected } from '../../kit/threads/connected-agents.ts';
import { t } from '../../kit/translator.ts';
import { builtInAgents, isLimited, providerText } from '../../settings/agents/provider-words.ts';
import { Step } from '../stage/step.tsx';
import { Folders } from './folders.tsx';
import { NextStep, Row, Rows } from './rows.tsx';

interface ListedAgent {
  provider: ConversationAgent;
  info?: AgentAvailability;
  limited: boolean;
}

export function Agents({ onDone }: { onDone: () => void }) {
  const { flags } = useExperiments();
  const status = useAgentsStatus();
  // A computer that has only just been connected counts none of its agents until it is there.
  const isThere = status.state === 'ready' && status.providers !== null;
  const isKnown = isThere || status.connectError !== undefined;
  const agents = builtInAgents(status).map((provider) => {
    const info = status.providers?.[provider];
    return {
      provider,
      info: isKnown || isConnected(info) ? info : undefined,
      limited: isLimited(status, provider, Date.now()),
    };
  });

  return (
    <Step
      title={t('first-run.agents-title')}
      note={t(flags[GROUP_CHAT] ? 'first-run.agents-body-mention' : 'first-run.agents-body')}
    >
      <Rows>
        {agents.map((agent) => (
          <AgentRow key={agent.provider} agent={agent} isKnown={isKnown} />
        ))}
        {flags[TOVRA_GADGET] && (
          <Row mark={<AgentMark provider="tovra" size="lg" />} title={agentProductName('tovra')}>
            {t('first-run.tovra')}
          </Row>
        )}
      </Rows>
      {agents.some(isReady) ? (
        <Folders onDone={onDone} />
      ) : (
        <NextStep note={isKnown ? t('first-run.agents-later') : undefined}>
          <Button kind="primary" size="large" disabled={!isKnown} onClick={onDone}>
            {t(isKnown ? 'first-run.continue-without' : 'first-run.continue')}
          </Button>
        </NextStep>
      )}
    </Step>
  );
}

function AgentRow({ agent, isKnown }: { agent: ListedAgent; isKnown: boolean }) {
  const { provider, info, limited } = agent;
  return (
    <Row
      mark={<AgentMark provider={provider} size="lg" />}
      title={agentProductName(provider)}
      end={needsLogin(info) && <AgentLogin provider={provider} info={info} />}
    >
      {isReady(agent) && <Dot tone="success" />}
      {limited ? t('first-run.agent-limited') : agentText(info, isKnown)}
    </Row>
  );
}

function isReady({ info, limited }: ListedAgent): boolean {
  return isConnected(info) && !limited;
}

function agentText(info: AgentAvailability | undefined, isKnown: boolean): string {
  if (!info && !isKnown) return t('first-run.agent-checking');
  return isConnected(info) ? t('first-run.agent-ready') : providerText(info);
}
