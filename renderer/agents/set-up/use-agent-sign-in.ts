/*
 * Starts and cancels an agent's own sign-in and tells how it stands. Which sign-in is running
 * comes only from the core's status and is never set by `signIn`, so one begun in another window
 * shows here too. The error is local to this hook and covers only what was begun through it.
 */
import { useCallback, useEffect, useState } from 'react';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { followState } from '../../kit/status/core-state.ts';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';

export interface AgentSignIn {
  /** Whose sign-in runs on this computer, from whatever window. */
  signingIn?: string;
  /** Of the last one that was begun here. */
  error?: string;
  signIn: (provider: ConversationAgent, onSignedIn?: () => unknown) => Promise<void>;
  cancel: () => void;
}

/** An agent's own sign-in, which the core runs in the browser. */
export function useAgentSignIn(): AgentSignIn {
  const { agents, core } = useApi();
  const [signingIn, setSigningIn] = useState<string>();
  const [error, setError] = useState<string>();

  // A `null` in the status becomes `undefined`, so callers test for one kind of absence. What
  // `followState` returns goes back to React as the effect's cleanup.
  useEffect(
    () =>
      followState({ get: core.getStatus, onChange: core.onChange }, (status) =>
        setSigningIn(status.signingIn ?? undefined),
      ),
    [core],
  );

  const signIn = useCallback<AgentSignIn['signIn']>(
    async (provider, onSignedIn) => {
      setError(undefined);
      try {
        // `onSignedIn` runs only after a truthy answer. It is awaited inside the `try`, so its own
        // failure lands in `error` as well.
        if (await agents.signIn(provider)) await onSignedIn?.();
      } catch (failure) {
        setError(failureText(failure, t('agents.sign-in-failed', { name: agentProductName(provider) })));
      }
    },
    [agents],
  );
  const cancel = useCallback(() => void agents.cancelSignIn().catch(() => {}), [agents]);

  return { signingIn, error, signIn, cancel };
}
