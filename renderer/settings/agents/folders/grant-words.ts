/** What an agent may do without asking, in words. */
import type { StandingGrant } from '../../../../main/agents/daemon/core-status.ts';
import { t } from '../../../kit/translator.ts';

/** The title of a conversation, where it is known. */
export type TitleOf = (conversationId: string | undefined) => string | undefined;

const RANK: Record<StandingGrant['kind'], number> = { rule: 0, conversation: 1, scope: 2, sessions: 3 };

export function sortGrants(grants: readonly StandingGrant[]): StandingGrant[] {
  return grants.toSorted(
    (one, other) => RANK[one.kind] - RANK[other.kind] || one.createdAt - other.createdAt,
  );
}

/** The line of a grant under a folder. */
export function grantLine(grant: StandingGrant, titleOf: TitleOf): string {
  return wordsOf('agents.grants', grant, titleOf);
}

/** The line of a grant in the sheet where each can be stopped. */
export function grantSheetLine(grant: StandingGrant, titleOf: TitleOf): string {
  return wordsOf('agents.grants.sheet', grant, titleOf);
}

function wordsOf(
  place: 'agents.grants' | 'agents.grants.sheet',
  { kind, text = '', conversationId }: StandingGrant,
  titleOf: TitleOf,
): string {
  const title = titleOf(conversationId);
  switch (kind) {
    case 'rule':
      return t(`${place}.rule`, { text });
    case 'conversation':
      return title ? t(`${place}.conversation`, { title }) : t(`${place}.a-conversation`);
    case 'scope':
      return t(`${place}.scope`, {
        folder: title ? t('agents.grants.place', { folder: text, title }) : text,
      });
    case 'sessions':
      return t(`${place}.sessions`);
  }
}
