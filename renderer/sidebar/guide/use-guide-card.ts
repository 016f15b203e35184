/** Whether the card of first things to try is shown, and what this computer has to add to it. */
import { useEffect, useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import type { AgentsStatus } from '../../../main/agents/computer/agents-status.ts';
import type { LearnState } from '../../../main/shell/onboarding/learn-state.ts';
import { useApi } from '../../kit/api.tsx';
import { usePersisted } from '../../kit/page/use-persisted.ts';
import { useLearnDesktop } from '../../kit/status/onboarding.ts';
import type { ComputerStep } from './guided-steps.ts';

export interface GuideCard {
  /** Only while the card is shown. */
  state?: LearnState;
  here: ComputerStep[];
  dismiss: () => void;
  /** Only while it is hidden. */
  bringBack?: () => void;
}

const isBoolean = (value: unknown) => typeof value === 'boolean';

export function useGuideCard(auth: AuthState, agents: AgentsStatus): GuideCard {
  const { learn } = useApi();
  const state = useLearnDesktop();
  const email = (auth.status === 'signed_in' && auth.account?.email) || '';
  // A dismissal is the account's and can't be taken back, so that the card is wanted again is kept on this computer.
  const [guideBack, setGuideBack] = usePersisted(`noriva.get-started-back.${email}`, false, isBoolean);
  const isHidden = state?.cardDismissed === true && !guideBack;
  const shown = state?.introDone && !isHidden ? state : undefined;
  return {
    state: shown,
    here: useThisComputerSteps(agents, shown !== undefined),
    dismiss() {
      setGuideBack(false);
      learn.dismissCard().catch(() => {});
    },
    bringBack: isHidden ? () => setGuideBack(true) : undefined,
  };
}

function useThisComputerSteps(
  { providers, devices, thisMacId, state }: AgentsStatus,
  isShown: boolean,
): ComputerStep[] {
  const { agents } = useApi();
  const [sharesFolder, setSharesFolder] = useState(false);
  const workspaces = devices.find(({ deviceId }) => deviceId === thisMacId)?.workspaces;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the state and the workspaces say that folders may have changed
  useEffect(() => {
    if (!isShown) return;
    let isWanted = true;
    agents.listFolders().then(
      (folders) => isWanted && setSharesFolder(folders.some(({ noriva }) => !noriva)),
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [agents, isShown, state, workspaces]);

  const hasAgent = Object.values(providers ?? {}).some(
    ({ available, signedIn }) => available && signedIn !== false,
  );
  return [...(hasAgent ? ['connect' as const] : []), ...(sharesFolder ? ['folders' as const] : [])];
}
