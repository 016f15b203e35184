/** What an agent may do without asking, in words. They are English in every language. */
import type { StandingGrant } from '../../../../main/agents/daemon/core-status.ts';

/** The title of a conversation, where it is known. */
export type TitleOf = (conversationId: string | undefined) => string | undefined;

const RANK: Record<StandingGrant['kind'], number> = { rule: 0, conversation: 1, scope: 2, sessions: 3 };

export function sortGrants(grants: readonly StandingGrant[]): StandingGrant[] {
  return grants.toSorted(
    (one, other) => RANK[one.kind] - RANK[other.kind] || one.createdAt - other.createdAt,
  );
}

function quoted(title: string | undefined, fallback: string): string {
  return title ? `“${title}”` : fallback;
}

function scopeOf({ text = '', conversationId }: StandingGrant, titleOf: TitleOf): string {
  const title = titleOf(conversationId);
  return title ? `${text} (“${title}”)` : text;
}

/** The line of a grant under a folder. */
export function grantLine(grant: StandingGrant, titleOf: TitleOf): string {
  switch (grant.kind) {
    case 'rule':
      return `Always allows commands starting “${grant.text ?? ''}”`;
    case 'conversation':
      return `Edits allowed in ${quoted(titleOf(grant.conversationId), 'a conversation')}`;
    case 'scope':
      return `Read and write in ${scopeOf(grant, titleOf)}`;
    case 'sessions':
      return 'Claude can read past sessions here';
  }
}

/** The line of a grant in the sheet where each can be stopped. */
export function grantSheetLine(grant: StandingGrant, titleOf: TitleOf): string {
  switch (grant.kind) {
    case 'rule':
      return `Commands starting with “${grant.text ?? ''}”`;
    case 'conversation':
      return `Editing files in ${quoted(titleOf(grant.conversationId), 'a conversation')}`;
    case 'scope':
      return `Reading and writing in ${scopeOf(grant, titleOf)}`;
    case 'sessions':
      return 'Reading past Claude sessions';
  }
}
