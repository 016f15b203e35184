/*
 * Watches the element around a result and reports its facts once it is in view. The shared watcher
 * asks whether a fact is still owed and calls back when the element is really visible, upon which
 * the facts are told. The sightings live in a ref, so what was saved stays known as long as the
 * component is mounted.
 */
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { captureCoreObservation } from '../../../kit/data/core-usage.ts';
import { isWindows } from '../../../kit/platform.ts';
import styles from '../reply-tools.module.css';
import { keepLooking, watchSight } from './in-sight.ts';
import { createSightings, factsOf, type ShownResult } from './sightings.ts';

interface MeasuredResultProps extends ShownResult {
  /** A function draws the watched element itself. */
  children: ReactNode | ((ref: RefObject<HTMLDivElement | null> | undefined) => ReactNode);
}

/** Tells the back end when what it holds was first really on screen, and when it was there complete. */
export function MeasuredResult({ children, ...result }: MeasuredResultProps) {
  const api = useApi();
  const element = useRef<HTMLDivElement>(null);
  const sightings = useRef<ReturnType<typeof createSightings>>(undefined);
  // An effect event reads the props of the latest render, so the watcher stays registered while
  // `ready` or `nonempty` change.
  const facts = useEffectEvent(() => factsOf(result, isWindows ? 'windows' : 'macos'));
  const exists = Boolean(result.resultId && result.resultVersion);

  useEffect(() => {
    if (!exists || !element.current) return;
    return watchSight(element.current, {
      // Before the first sighting there is no store, so each fact counts as owed. An empty result
      // has no facts and owes nothing.
      isOwed: () => facts().some((each) => !sightings.current?.isSaved(each)),
      onSeen() {
        sightings.current ??= createSightings((each) => captureCoreObservation(api, each));
        for (const each of facts()) sightings.current.tell(each);
      },
    });
  }, [api, exists]);

  // Whatever was drawn may be complete only now.
  useEffect(() => {
    // The timer may be resting by now: an answer that turns ready owes `ready_result` although its
    // `first_content` was saved.
    if (exists) keepLooking();
  });

  if (typeof children === 'function') return children(exists ? element : undefined);
  if (!exists) return children;
  return (
    <div ref={element} className={result.feedback ? styles.pair : undefined}>
      {children}
    </div>
  );
}

export const CoreResultVisible = MeasuredResult;

export function CoreFeedbackVisible({ children, resultId }: { children: ReactNode; resultId: string }) {
  return (
    <MeasuredResult resultId={resultId} resultVersion={resultId} resultKind="answer" feedback>
      {children}
    </MeasuredResult>
  );
}
