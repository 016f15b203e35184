import type { AgentSendOptions } from '../../../../main/agents/messages/agent-send.ts';
import { present, unlessEmpty } from '../../../../main/base/values/stored-values.ts';
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import { sendFiles } from '../../../composer/draft/carried-item.ts';
import { agentDraftKey } from '../../../composer/draft/draft-keys.ts';
import { readQuote } from '../../../composer/draft/draft-store.ts';
import { compositionFor } from '../../../composer/sending/composition-for.ts';
import { draftIdentity } from '../../../composer/sending/draft-identity.ts';
import { attemptFor, recipientAttempt } from '../../../composer/sending/send-attempts.ts';
import { agentMessage } from '../../../conversation/thread-sends/agent-message.ts';
import type { ContextLayer } from '../../../kit/status/context-layer.ts';
import type { AgentDraft } from '../../composer/agent-composer.tsx';

interface Sender {
  api: BridgeObject;
  sessionId: string;
  layer: ContextLayer;
}

interface Wishes {
  plansFirst: boolean;
  /** It is meant for the turn that runs. */
  interject?: true;
}

/** Settles once the outbox holds the message. The same draft, sent again after a failure, is the same message. */
export async function sendMessage(
  { api, sessionId: from, layer }: Sender,
  { words, items, draft }: Omit<AgentDraft, 'draft'> & { draft?: string },
  { plansFirst, interject }: Wishes,
): Promise<void> {
  const key = agentDraftKey(from);
  const quote = readQuote(key);
  const attempt = attemptFor(key, quote, draftIdentity({ words, draft, items, quote, from }));
  const ids = recipientAttempt(attempt, from, words);
  const text = await ids.shared(() => agentMessage(api, words, items, layer, true));

  await api.agents.send(
    from,
    text,
    present<AgentSendOptions>({
      files: unlessEmpty(sendFiles(items)),
      mode: plansFirst ? 'plan' : undefined,
      interject: plansFirst ? undefined : interject,
      sourceSessionId: from,
      clientMessageId: ids.messageId,
      composition: compositionFor({ words: text, draft, items, quote, from }),
    }),
  );
}
