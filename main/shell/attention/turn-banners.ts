/**
 * Banners for what agents do while the person looks elsewhere: one when a turn has ended, and one for each request
 * that waits for an answer.
 */
import { t } from '../../../catalogs/app-language.ts';
import type { AgentTurn } from '../../conversation/events/agent-turn.ts';
import type { RequestChanges } from '../../conversation/events/turn-news.ts';
import { type ConversationProvider, providerName } from '../../conversation/threads/agent-providers.ts';
import type { EndedTovraTurn } from '../../conversation/threads/tovra.ts';
import type { Route } from '../windows/window-tabs.ts';
import type { BannerCopy, PostBanner, TakeBack } from './banner-poster.ts';
import { bannerText } from './banner-text.ts';

type EndedTurn = Pick<AgentTurn, 'status' | 'conclusion' | 'text' | 'error'> | EndedTovraTurn;

export interface TurnEnd {
  sessionId: string;
  provider: ConversationProvider;
  /** Those of the conversation that have just ended. */
  turns: readonly EndedTurn[];
}

export interface RequestChange extends RequestChanges {
  sessionId: string;
  provider: ConversationProvider;
}

export interface NotifierDeps {
  /** Whether banners of this agent are wanted. */
  enabled: (provider: ConversationProvider) => boolean;
  /** Whether the person is away. */
  idle: () => boolean;
  /** What the window shows that the person works in. */
  focusedRoute: () => Route | undefined;
  show: PostBanner;
  open: (sessionId: string) => void;
}

/** Failures after which only the person can tell how it stands. */
const NEEDS_THE_USER = ['held_elsewhere', 'outcome_unknown'];

export function turnNotificationCopy({ provider, turns }: Pick<TurnEnd, 'provider' | 'turns'>): BannerCopy {
  const agent = providerName(provider);
  const [turn] = turns;
  const body =
    turn && turns.length === 1 ? turnText(turn, agent) : t('notify.need-a-look', { count: turns.length });
  return { title: agent, body };
}

function turnText(turn: EndedTurn, agent: string): string {
  if (turn.status === 'failed') {
    const code = 'error' in turn ? turn.error?.code : undefined;
    const needsUser = code !== undefined && NEEDS_THE_USER.includes(code);
    return t(needsUser ? 'notify.needs-you' : 'notify.could-not-finish', { agent });
  }
  const conclusion = 'conclusion' in turn ? turn.conclusion : undefined;
  return bannerText(conclusion ?? turn.text) || t('notify.replied', { agent });
}

export function createTurnNotifier({ enabled, idle, focusedRoute, show, open }: NotifierDeps) {
  return (end: TurnEnd): void => {
    const { sessionId, provider, turns } = end;
    if (turns.length === 0 || !enabled(provider) || idle()) return;
    if (showsConversation(focusedRoute(), sessionId)) return;
    show(turnNotificationCopy(end), () => open(sessionId), sessionId);
  };
}

/** Reading the conversation doesn't answer a request, so only its settling takes the banner back. */
export function createRequestNotifier({ enabled, idle, focusedRoute, show, open }: NotifierDeps) {
  const banners = new Map<string, TakeBack>();

  return ({ sessionId, provider, raised, settled }: RequestChange): void => {
    for (const id of settled) {
      banners.get(id)?.();
      banners.delete(id);
    }
    if (raised.length === 0 || !enabled(provider) || idle()) return;
    if (showsConversation(focusedRoute(), sessionId)) return;
    const agent = providerName(provider);
    const copy = { title: agent, body: t('notify.needs-you', { agent }) };
    for (const { id } of raised) {
      if (!banners.has(id))
        banners.set(
          id,
          show(copy, () => open(sessionId)),
        );
    }
  };
}

export function showsConversation(route: Route | undefined, sessionId: string): boolean {
  const companion = route?.companion;
  const beside = companion && 'id' in companion ? companion.id : undefined;
  return route !== undefined && (route.conversationId === sessionId || beside === sessionId);
}
