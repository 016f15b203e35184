import type { Who } from '../../../composer/recipients/who-is.ts';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { ThreadName } from '../thread-name.tsx';

/** A thread's mark, where it is known, and its name. */
export function WhoLine({ who, className }: { who: Who; className?: string }) {
  return (
    <>
      {who.provider && <AgentMark provider={who.provider} size="xs" />}
      <span className={className}>
        <ThreadName name={who.name} agent={who.agent} title={who.title} />
      </span>
    </>
  );
}
