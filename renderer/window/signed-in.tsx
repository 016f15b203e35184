import { useEffect, useRef, useState } from 'react';
import type { AuthState } from '../../main/account/sign-in/auth-state.ts';
import type { WindowState } from '../../main/shell/windows/window-tabs.ts';
import { resumeUploads } from '../attachments/uploads.ts';
import { passCaret } from '../composer/draft/awaited-caret.ts';
import { useApi } from '../kit/api.tsx';
import { useKeptDrafts } from '../kit/page/kept-drafts.ts';
import { AuthContext } from '../kit/status/auth-context.ts';
import { useExperiments } from '../kit/status/experiments.ts';
import { useLearnDesktop } from '../kit/status/onboarding.ts';
import { useThreads } from '../kit/threads/use-threads.ts';
import { WindowTodos } from '../kit/todos/window-todos.ts';
import { showLiveTab } from '../sessions/live/live-tab.ts';
import { MeetingExplainer } from '../sessions/transcript-choice/meeting-explainer.tsx';
import { ThanksgivingSplash } from '../sidebar/seasonal/thanksgiving-splash.tsx';
import { DRAFTS, forgetAccount } from './account/forget-account.ts';
import { mainChatDraftKey } from './conversation/main-chat-view.ts';
import { FirstRunGate } from './first-run/first-run-gate.tsx';
import { Shell } from './shell.tsx';
import type { TabQueue } from './tabs/tab-queue.ts';

interface SignedInProps {
  auth: AuthState;
  commands: TabQueue;
}

/** The window of somebody who is signed in. It is gone as a whole when they sign out. */
export function SignedIn({ auth, commands }: SignedInProps) {
  const state = useWindowState();
  // These are asked for along with it, so that the first picture of the window is whole.
  const threads = useThreads();
  const learned = useLearnDesktop();
  useExperiments();
  const areDraftsBack = useKeptDrafts(DRAFTS);
  const api = useApi();
  useEffect(() => {
    if (areDraftsBack) resumeUploads(api);
  }, [areDraftsBack, api]);
  useEffect(
    () => () => {
      commands.waiting = [];
      // The fields below are told after this that they go, and what they hand over belongs to the account as well.
      queueMicrotask(forgetAccount);
    },
    [commands],
  );
  if (!state || !areDraftsBack) return null;
  return (
    <FirstRunGate learned={learned} onDone={() => passCaret(mainChatDraftKey(threads.mainChat))}>
      <AuthContext value={auth}>
        <Shell
          auth={auth}
          initial={state === 'unreadable' ? undefined : state}
          commands={commands}
          threads={threads}
        />
        <WindowTodos />
        <MeetingExplainer />
        <ThanksgivingSplash />
      </AuthContext>
    </FirstRunGate>
  );
}

/** Nothing until it is read. That is done once: the core tells only the first time what the window was opened for. */
function useWindowState(): WindowState | 'unreadable' | undefined {
  const { window: own } = useApi();
  const [state, setState] = useState<WindowState | 'unreadable'>();
  const asked = useRef<Promise<WindowState>>(undefined);
  useEffect(() => {
    let isWanted = true;
    const show = (next: WindowState | 'unreadable') => {
      if (!isWanted) return;
      if (next !== 'unreadable' && next.liveTab) showLiveTab(next.liveTab);
      setState(next);
    };
    asked.current ??= own.getState();
    asked.current.then(show, () => show('unreadable'));
    return () => {
      isWanted = false;
    };
  }, [own]);
  return state;
}
