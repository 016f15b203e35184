import { providerName } from '../../../../main/conversation/threads/agent-providers.ts';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { t } from '../../../kit/translator.ts';
import { AgentWorkCard } from './agent-work-card.tsx';
import type { ShellInputs } from './card-shell.tsx';
import { TovraWorkCard } from './tovra-work-card.tsx';
import type { CardConversation, WorkLine } from './work-lines.ts';

interface WorkCardProps extends ShellInputs {
  conversation: CardConversation;
  source?: string;
  /** Off where nobody knows how the work stands. */
  status?: boolean;
  /** Where it stands, if that isn't to be read from the conversation. */
  line?: WorkLine;
}

/** Work that was handed to an agent. */
export function WorkCard({ conversation, source, status = true, ...shell }: WorkCardProps) {
  const { provider, sessionId, title } = conversation;
  if (provider === 'tovra')
    return <TovraWorkCard {...shell} sessionId={sessionId} title={title} source={source ?? 'Tovra'} />;
  const here = `${providerName(provider)} · ${onThis(t('agents.this-mac'))}`;
  return <AgentWorkCard {...shell} conversation={conversation} status={status} source={source ?? here} />;
}
