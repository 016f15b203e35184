import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import { type ConversationProvider, providerName } from '../../conversation/threads/agent-providers.ts';
import { AgentsError } from '../agents-error.ts';

export interface OpenInAppDeps {
  conversationOf: (
    sessionId: string,
  ) => Promise<{ provider: ConversationProvider; appLink?: string } | null | undefined>;
  openExternal: (link: string) => Promise<void>;
  wording: Pick<DeviceWording, 'onThis'>;
}

/** Opens a conversation in its agent's own application. */
export async function openInApp(sessionId: string, deps: OpenInAppDeps): Promise<void> {
  const conversation = await deps.conversationOf(sessionId);
  if (!conversation || conversation.provider === 'tovra') {
    throw new AgentsError(deps.wording.onThis(t('dialogs.not-here')));
  }
  const { provider, appLink } = conversation;
  if (!appLink) throw new AgentsError(t('agent.refused.no-app'));
  await deps.openExternal(appLink).catch((cause) => {
    throw new AgentsError(notOpened(provider), { cause });
  });
}

function notOpened(provider: ConversationProvider): string {
  if (provider === 'claude') return t('errors.app-not-opened-claude');
  if (provider === 'codex') return t('errors.app-not-opened-chatgpt');
  return t('errors.app-not-opened-agent', { agent: providerName(provider) });
}
