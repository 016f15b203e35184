import { useState } from 'react';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { AgentChoiceItems } from '../../composer/ask/recipient-menu-body.tsx';
import { askChoices } from '../../composer/recipients/agent-choices.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import type { ChatCallbacks } from '../page/noriva-view-props.ts';
import { createAgentChange } from './change-agent.ts';

interface HandOffActionsProps extends Pick<ChatCallbacks, 'onHandOff'> {
  /** Absent until the thread is known. */
  conversation?: Pick<AgentConversationRow, 'sessionId' | 'currentTaskId'>;
  /** The agent that has the to-do. */
  provider: ConversationProvider;
  todoId: string;
}

export function HandOffActions({ conversation, provider, todoId, onHandOff }: HandOffActionsProps) {
  const api = useApi();
  const [changeAgent] = useState(() => createAgentChange(api));
  const { first } = useStableActions({ first: () => conversation });
  const choices = askChoices(useExperiments(), useAgentsStatus()).filter(
    (other) => other.provider !== provider,
  );
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  if (!onHandOff || choices.length === 0) return null;

  async function change(to: ConversationProvider) {
    if (!onHandOff) return;
    setBusy(true);
    setError(undefined);
    try {
      await changeAgent(to, { todoId, onHandOff, first });
    } catch (failure) {
      setError(failureText(failure, t('errors.action-failed')));
    }
    setBusy(false);
  }

  return (
    <div>
      <Popover
        kind="menu"
        label={t('chat.hand-to-other')}
        trigger={({ open, toggle }) => (
          <Button
            size="small"
            aria-haspopup="menu"
            aria-expanded={open}
            disabled={busy || !conversation}
            onClick={toggle}
          >
            {t('chat.change-agent')}
          </Button>
        )}
      >
        {(close) => <AgentChoiceItems choices={choices} close={close} onPick={change} />}
      </Popover>
      {error && <InlineError>{error}</InlineError>}
    </div>
  );
}
