import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import type { LearnState } from '../../../main/shell/onboarding/learn-state.ts';
import { useApi } from '../../kit/api.tsx';
import { FirstRun } from './first-run.tsx';

interface FirstRunGateProps {
  /** Absent until it is known, null where nobody can tell. */
  learned: LearnState | null | undefined;
  /** Called once the window shows. */
  onDone: () => void;
  children: ReactNode;
}

/** Leads a new account in. Once the window has been shown, nothing takes it away again. */
export function FirstRunGate({ learned, onDone, children }: FirstRunGateProps) {
  const { learn } = useApi();
  const [gate, setGate] = useState<'open' | 'done' | 'closed'>();
  if (gate === undefined && learned !== undefined) setGate(learned && !learned.introDone ? 'open' : 'closed');
  if (gate === 'open' && learned?.introDone) setGate('closed');

  // What was asked for on the last step takes a moment, and the window has learned more by then.
  const tellDone = useEffectEvent(onDone);
  useEffect(() => {
    if (gate === 'done') tellDone();
  }, [gate]);

  function finish() {
    setGate('done');
    learn.finishIntro().catch(() => {});
  }

  if (gate === undefined) return null;
  return gate === 'open' ? <FirstRun onDone={finish} /> : children;
}
