import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import type { MentionChoice, MentionThread } from './mention-setup.ts';
import type { NewRecipient, ThreadRecipient } from './recipient.ts';

export function choice(provider: MarkedProvider, more?: Partial<MentionChoice>): MentionChoice {
  return { provider, name: providerNameOf(provider), for: '', load: '', ...more };
}

export function thread(
  title: string,
  provider: MarkedProvider,
  more?: Partial<MentionThread>,
): MentionThread {
  return { sessionId: title, provider, title, status: 'idle', related: false, at: 0, ...more };
}

export function session(title: string, more?: Partial<ComputerSession>): ComputerSession {
  const place = { deviceId: 'desk', folder: 'harbour', workspaceId: 'w1' };
  return { ...place, provider: 'codex', threadId: 't1', title, lastActive: 0, busy: false, ...more };
}

export function toThread(sessionId: string, provider: MarkedProvider = 'claude'): ThreadRecipient {
  return { kind: 'thread', sessionId, provider, title: sessionId };
}

export function toNew(provider: MarkedProvider): NewRecipient {
  return { kind: 'new', provider, name: providerNameOf(provider) };
}
