import type { ReactNode } from 'react';
import type { ChainState } from '../../../main/conversation/message/message-chain.ts';
import { ChainLine } from '../../conversation/chains/chain-line.tsx';
import { Typing } from '../../conversation/messages/threads/typing.tsx';
import { resendable } from '../../conversation/turn/status/turn-failure.ts';
import { useApi } from '../../kit/api.tsx';
import { Card, CardHead } from '../../kit/cards/card.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { useRedrawAt } from '../../work/use-redraw-at.ts';
import type { OpenThread } from '../pane/use-thread.ts';
import { AgentLogin } from '../set-up/agent-login.tsx';
import { needsLogin, signsInHere } from '../set-up/agent-readiness.ts';
import { useMembers } from './feed-context.ts';
import { RunningInOwnAppTurn } from './running-in-own-app-turn.tsx';

interface FeedEndProps {
  thread: OpenThread;
  /** Absent where a message carries it. */
  chain?: ChainState;
  /** Absent where a running turn carries it. */
  backgroundLine?: (inline: boolean) => ReactNode;
}

/** What goes on beside the turns, and what stands in their way. */
export function FeedEnd({ thread, chain, backgroundLine }: FeedEndProps) {
  const { sessionId, conversation, notice, signIn } = thread;
  const { provider, runningInOwnApp } = conversation;
  useRedrawAt(runningInOwnApp?.until);
  const ownAppTurn = runningInOwnApp && runningInOwnApp.until > Date.now() ? runningInOwnApp : undefined;
  const problem = notice.text ?? signIn.error;

  return (
    <>
      {ownAppTurn && (
        <RunningInOwnAppTurn
          provider={provider}
          running={ownAppTurn}
          backgroundLine={backgroundLine?.(true)}
        />
      )}
      <WorkingMembers />
      {chain && !chain.limit && (
        <ChainLine chain={chain} sessionId={sessionId} onError={notice.say} undelivered={thread.replies.on} />
      )}
      {problem && <InlineError>{problem}</InlineError>}
      <SignInLine thread={thread} />
      {!ownAppTurn && backgroundLine?.(false)}
    </>
  );
}

function WorkingMembers() {
  const { room, whoIs, onOpen } = useMembers();
  return room.working.map((sessionId) => {
    const who = whoIs({ sessionId });
    return (
      <Typing
        key={sessionId}
        who={who}
        since={room.running(sessionId)?.since}
        onOpen={onOpen && (() => onOpen(sessionId, who.provider === 'noriva'))}
      />
    );
  });
}

function SignInLine({ thread: { sessionId, conversation, place, turns, signIn } }: { thread: OpenThread }) {
  const { agents } = useApi();
  const { provider } = conversation;
  const { local, info } = place;
  if (!local || !signsInHere(provider, info) || !(needsLogin(info) || signIn.signingIn === provider))
    return null;

  const { newest } = turns;
  const refused = newest?.error?.code === 'not_signed_in' && resendable(newest) ? newest : undefined;
  const words = info?.missing ? 'agents.not-installed-here' : 'agents.not-signed-in-here';
  return (
    <Card tone="asking">
      <CardHead
        mark={<AgentMark provider={provider} size="xs" />}
        title={onThis(t(words, { name: agentProductName(provider) }))}
      />
      <AgentLogin
        provider={provider}
        info={info}
        onSignedIn={refused && (() => agents.retry(sessionId, refused.taskId))}
      />
    </Card>
  );
}
