import { type ReactNode, useState } from 'react';
import type { LearnState } from '../../../main/shell/onboarding/learn-state.ts';
import { useApi } from '../../kit/api.tsx';
import { FirstRun } from './first-run.tsx';

interface FirstRunGateProps {
  /** Absent until it is known, null where nobody can tell. */
  learned: LearnState | null | undefined;
  onDone: () => void;
  children: ReactNode;
}

/** Leads a new account in. Once the window has been shown, nothing takes it away again. */
export function FirstRunGate({ learned, onDone, children }: FirstRunGateProps) {
  const { learn } = useApi();
  const [gate, setGate] = useState<'open' | 'closed'>();
  if (gate === undefined && learned !== undefined) setGate(learned && !learned.introDone ? 'open' : 'closed');
  if (gate === 'open' && learned?.introDone) setGate('closed');

  function finish() {
    setGate('closed');
    onDone();
    learn.finishIntro().catch(() => {});
  }

  if (gate === undefined) return null;
  return gate === 'open' ? <FirstRun onDone={finish} /> : children;
}
