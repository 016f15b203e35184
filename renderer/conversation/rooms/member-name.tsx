/*
 * Names a room member by its agent and its thread's title, as plain text and as an element.
 */
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { ThreadName } from '../messages/thread-name.tsx';
import type { RoomMember } from './room.ts';

type Named = Pick<RoomMember, 'provider' | 'title'>;

export function agentOf({ provider }: Named): string {
  return providerNameOf(provider);
}

/**
 * A member with an empty title goes by its agent's name alone; a Codex thread titled "Tests"
 * becomes "Codex · Tests".
 */
export function memberName(member: Named): string {
  const agent = agentOf(member);
  return member.title ? t('chat.mention-here', { agent, title: member.title }) : agent;
}

export function MemberName({ member }: { member: Named }) {
  return <ThreadName name={memberName(member)} agent={agentOf(member)} title={member.title} />;
}
