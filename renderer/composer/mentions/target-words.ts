/*
 * Turns a target into the words of its row, with one branch for each kind of target. Threads and
 * computer sessions share stateOf, so both show their activity or age alike.
 */
import { dotted } from '../../../main/base/values/text.ts';
import { formatShortAgo } from '../../kit/formats/time.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { fullName } from '../../kit/threads/agent-names.ts';
import { sessionName } from '../../kit/threads/session-keys.ts';
import { t } from '../../kit/translator.ts';
import type { MentionTarget, MentionThread } from '../recipients/mention-setup.ts';

interface TargetWords {
  provider: MarkedProvider;
  name: string;
  /** Shown under the pointer. */
  title: string;
  state?: string;
  needsUser?: boolean;
}

/** What a row of the "@" list says. */
export function targetWords(target: MentionTarget): TargetWords {
  if (target.kind === 'new') {
    const { provider, name, unavailable, queued, load, for: purpose } = target.choice;
    // The first that is set wins: why the agent is unavailable, then its queue text, then its
    // purpose with its load.
    return { provider, name, title: unavailable ?? queued ?? dotted(purpose, load) };
  }
  if (target.kind === 'thread') {
    const { provider, title, status, at } = target.thread;
    const name = fullName(provider, title);
    return { provider, name, title: name, state: stateOf(status, at), needsUser: status === 'needs' };
  }
  // A session on a computer knows only busy or not, so it never sets needsUser.
  const { provider, folder, busy, lastActive } = target.session;
  const name = sessionName(target.session);
  return {
    provider,
    name,
    title: dotted(name, folder),
    state: stateOf(busy ? 'working' : 'idle', lastActive),
  };
}

function stateOf(status: MentionThread['status'], at: number): string | undefined {
  if (status !== 'idle') return t(`chat.mention-${status}`);
  // A time of 0 or less gives no age, and the row then has no state.
  return at > 0 ? formatShortAgo(at) : undefined;
}
