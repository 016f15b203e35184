import type { AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import { newestTurn } from '../../../main/conversation/message-list/conversation-message.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { answerRequest } from '../../conversation/requests/answer-request.ts';
import { RequestCard } from '../../conversation/requests/request-card.tsx';
import { turnSteps } from '../../conversation/turn/rules/shown-turn.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { onAny } from '../../kit/formats/device-wording.ts';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useConversation } from '../../kit/threads/use-conversation.ts';
import { t } from '../../kit/translator.ts';
import styles from './handoffs.module.css';

interface HandoffAskProps {
  conversation: Pick<AgentConversationRow, 'sessionId' | 'provider' | 'deviceId'>;
  request: AgentRequest;
  onOpen: () => void;
}

/** What an agent waits for, in the card of its work. What needs no more reading is answered right there. */
export function HandoffAsk({
  conversation: { sessionId, provider, deviceId },
  request,
  onOpen,
}: HandoffAskProps) {
  const api = useApi();
  const step = useLastStep(sessionId);
  const where = useOtherComputer(deviceId);
  const agent = providerName(provider);
  return (
    <div className={styles.ask}>
      {request.kind === 'permission' || request.kind === 'question' ? (
        <RequestCard
          request={request}
          agent={agent}
          where={where}
          onAnswer={(answer) => answerRequest(api, sessionId, request, answer)}
        />
      ) : (
        <b>{t(request.kind === 'plan' ? 'chat.has-plan' : 'chat.needs-ok', { agent })}</b>
      )}
      <div className={styles.foot}>
        <span title={step}>{step && t('chat.last-step', { step })}</span>
        <Button kind="link" onClick={onOpen}>
          {t('chat.open-conversation')}
        </Button>
      </div>
    </div>
  );
}

/** The name of the other computer: without one the card would warn of "this computer". */
function useOtherComputer(deviceId: string | undefined): string | undefined {
  const { devices, thisMacId } = useAgentsStatus();
  if (deviceId === undefined || deviceId === thisMacId) return undefined;
  return devices.find((device) => device.deviceId === deviceId)?.name ?? onAny(t('agent.your-mac'));
}

function useLastStep(sessionId: string): string | undefined {
  const { data } = useConversation(sessionId);
  const turn = data && data.provider !== 'tovra' ? newestTurn(data.messages) : undefined;
  return turn && turnSteps(turn).findLast(({ status, you }) => status !== 'running' && !you)?.title;
}
