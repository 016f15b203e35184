import { useEffect, useReducer } from 'react';
import type { AuthState } from '../../main/account/sign-in/auth-state.ts';
import { useApi } from '../kit/api.tsx';
import { PageTitleProvider } from '../kit/page/page-title.tsx';
import { ReportProblemProvider } from '../settings/report-problem/report-problem.tsx';
import type { ReportRequests } from '../settings/report-problem/report-requests.ts';
import { SignIn } from './sign-in/sign-in.tsx';
import { SignedIn } from './signed-in.tsx';
import { useTabQueue } from './tabs/tab-queue.ts';

/** What the window shows follows from the sign-in: nothing until it is known. */
export function App({ reportRequests }: { reportRequests: ReportRequests }) {
  const seen = useSignIn();
  const commands = useTabQueue();
  if (!seen) return null;
  const { auth, epoch } = seen;
  // Everything below begins anew with each epoch, the name of the window with it.
  return (
    <ReportProblemProvider key={epoch} requests={reportRequests}>
      <PageTitleProvider>
        {auth.status === 'signed_in' ? <SignedIn auth={auth} commands={commands} /> : <SignIn auth={auth} />}
      </PageTitleProvider>
    </ReportProblemProvider>
  );
}

interface SeenSignIn {
  auth: AuthState;
  /** Rises whenever somebody has signed in or out, also where one follows the other before anything is drawn. */
  epoch: number;
}

function follow(last: SeenSignIn | undefined, auth: AuthState): SeenSignIn {
  const wasSignedIn = last?.auth.status === 'signed_in';
  const isSignedIn = auth.status === 'signed_in';
  return { auth, epoch: (last?.epoch ?? 0) + (isSignedIn === wasSignedIn ? 0 : 1) };
}

function useSignIn(): SeenSignIn | undefined {
  const { auth } = useApi();
  const [seen, see] = useReducer(follow, undefined);
  useEffect(() => {
    // Subscribed before it reads, so that no change falls between. A failed read leaves it to the next change.
    const unsubscribe = auth.onChange(see);
    auth.getState().then(see, () => {});
    return unsubscribe;
  }, [auth]);
  return seen;
}
