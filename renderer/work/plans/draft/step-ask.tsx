import type { AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import { AskWords, Decide } from '../../../conversation/requests/decide.tsx';
import { decidableInRow } from '../../../conversation/requests/request-rules.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { reviewLabel } from '../../tray/rules/row-words.ts';
import styles from './stepper-rows.module.css';

interface StepAskProps {
  conversationId: string;
  request: AgentRequest;
  onOpen: () => void;
}

/** What a step's agent asks, under the step. A request that its card would warn of leads to that card. */
export function StepAsk({ conversationId, request, onOpen }: StepAskProps) {
  const command = decidableInRow(request) ? request.payload : undefined;
  return (
    <div className={styles.under}>
      <p className={styles.note}>
        <AskWords request={request} command={command} />
      </p>
      {command ? (
        <Decide key={request.id} row={{ sessionId: conversationId }} request={request} />
      ) : (
        <Button size="small" onClick={onOpen}>
          {reviewLabel(request)}
        </Button>
      )}
    </div>
  );
}
